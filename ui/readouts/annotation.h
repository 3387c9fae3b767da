#pragma once

#include <string>
#include <vector>

namespace orvista {

// The user's text on the picture, as its box shows it.
struct tAnnotationLine {
    int first = 0;   // character
    int length = 0;  // with the one that ends the line
};
std::vector<tAnnotationLine> LinesOfAnnotation(const std::string& text);  // at least one

// The last character, or the place behind it, that the box has room for; what follows isn't shown.
int LastPlaceInAnnotation(const std::string& text);

}  // namespace orvista
