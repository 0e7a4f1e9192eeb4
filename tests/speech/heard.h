// Speech that only its log shows.
#pragma once

#include "speech/speech.h"
#include "tests/run/folder.h"

#include <cstdlib>
#include <string>

class SpeechLog {
protected:
    SpeechLog()
    {
        setenv("KLW_A11Y_LOG", (folder / "said").c_str(), 1);
        setenv("KLW_A11Y_LANG", "en", 1);
        PortA11y_Begin();
    }

    // All that was said until now, without the frames' numbers.
    std::string hear() const
    {
        const std::string said = folder.read("said").substr(heard_);
        heard_ += said.size();
        std::string text;
        for (std::size_t line = 0; line < said.size(); line = said.find('\n', line) + 1)
            text += said.substr(said.find(' ', line) + 1, said.find('\n', line) - said.find(' ', line));
        return text;
    }

    TestFolder folder;

private:
    mutable std::size_t heard_ = 0;
};
