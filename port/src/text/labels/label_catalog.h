// The translations of the lettering in the game's menus, which is drawn in pictures: "translations/labels/es.json".
#pragma once

#include "text/catalogues/translations.h"
#include "text/disc_names.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

class LabelCatalog {
public:
    // All or nothing: the catalogue can't be used when this returns false.
    bool read(const std::string &path, const std::string &locale);
    std::string fault; // why

    // Fills in names that the owner of the disc has read.
    void name(const DiscNames &stageNames, const DiscNames &songNames);

    // Null when there is no such label or group, or nobody knows what the label shows.
    const char *text(const std::string &id) const;
    const char *original(const std::string &id) const;
    const char *group(const std::string &name) const;

    // Empty when nobody knows them.
    std::array<const char *, kStageLabels> stages{};
    std::array<const char *, kSongLabels> songs{};

    struct MainMenu {
        std::string entries;
        std::string added;
    };
    MainMenu mainMenu;
    MainMenu mainMenuOriginal;

private:
    struct Label {
        std::string id;
        std::string original;
        std::optional<std::string> text;     // empty: the original stays
        std::optional<std::string> textFrom; // the label whose text this one shares

        bool isRead() const { return original != "?"; }
    };
    struct Group {
        std::string name;
        std::string lines;
    };

    std::string parse(const std::string &content, const std::string &locale); // returns a fault
    bool refuse(const std::string &reason);                                   // the first one counts. Returns false
    bool checkText(const Label &label);
    bool checkTexts();
    bool collectGroups();
    bool findNames();
    bool findMainMenu();
    void nameRows(const std::string &group, i32 rowsInTexture, const DiscNames &names);
    const Label *find(const std::string &id) const;
    const Label *need(const std::string &id); // refuses a catalogue without it
    const Label *sourceOf(const Label &label) const;
    const std::string &textOf(const Label &label) const;

    std::vector<Label> labels_;
    std::vector<Group> groups_;
};
