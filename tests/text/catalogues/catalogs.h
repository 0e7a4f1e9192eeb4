// Writes translation catalogues for tests.
#pragma once

#include <map>
#include <string>

struct CatalogLabel {
    std::string original;
    std::string text = {};
    std::string textFrom = {};
};

using CatalogLabels = std::map<std::string, CatalogLabel>;

// The labels that no catalogue of the menus' lettering may lack. Stage names are "stage 0" to "stage 35".
CatalogLabels neededLabels();

std::string writeCatalog(const std::string &locale, const CatalogLabels &labels, const std::string &name = "Language",
                         int order = 1);
