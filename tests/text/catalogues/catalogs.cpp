/*
 * Builds the catalogue files that the tests feed to the readers. Labels are gathered in a map
 * keyed by id, then written as one JSON text in the map's sorted order. No text is filled in for
 * the needed labels, so a test sets only the ones it cares about.
 */
#include "tests/text/catalogues/catalogs.h"

namespace {

void addRows(CatalogLabels *labels, const std::string &group, int rowsInPicture, int count)
{
    for (int i = 0; i < count; i++) {
        // With 4 rows in a picture, index 5 becomes "1/1", so "stage/1/1" has the original "stage
        // 5".
        const std::string place = std::to_string(i / rowsInPicture) + "/" + std::to_string(i % rowsInPicture);
        (*labels)[group + "/" + place] = {group + " " + std::to_string(i)};
    }
}

std::string quoted(const std::string &text)
{
    std::string out = "\"";
    for (const char letter : text) {
        if (letter == '"' || letter == '\\')
            out += '\\';
        // Bytes above ASCII pass unchanged, so a test can write broken UTF-8.
        out += letter == '\n' ? std::string("\\n") : std::string(1, letter);
    }
    return out + '"';
}

} // namespace

CatalogLabels neededLabels()
{
    CatalogLabels labels = {{"timer-white/0/10", {"∞"}}, {"win-counter/0/0", {"wins"}}, {"combo-hits/0/0", {"hits"}}};
    addRows(&labels, "stage", 4, 36);
    addRows(&labels, "song", 8, 24);
    addRows(&labels, "main-6", 8, 12);
    return labels;
}

std::string writeCatalog(const std::string &locale, const CatalogLabels &labels, const std::string &name, int order)
{
    std::string text = "{\"schema_version\": 1, \"locale\": " + quoted(locale) + ", \"name\": " + quoted(name) +
                       ", \"order\": " + std::to_string(order) + ", \"labels\": {";
    // Empty before the first label, as JSON allows no stray comma.
    const char *separator = "";
    for (const auto &[id, label] : labels) {
        text +=
            separator + quoted(id) + ": {\"original\": " + quoted(label.original) + ", \"text\": " + quoted(label.text);
        if (!label.textFrom.empty())
            text += ", \"text_from\": " + quoted(label.textFrom);
        text += "}";
        separator = ",\n";
    }
    return text + "}}";
}
