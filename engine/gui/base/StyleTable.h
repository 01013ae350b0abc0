#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Bank;
class StyleImage;

/// Where the values of the style script come from. `expression` is one such as
/// "AB2FX[BUTTON][STATE_NORMAL][FCOL]".
class StyleSource {
public:
    virtual ~StyleSource() = default;
    virtual int Integer(const WString& expression) = 0;
    virtual WString Text(const WString& expression) = 0;
    virtual Colour GetColour(const WString& expression) = 0;
};

/// Reads the script's looks into the default looks and builds the face of each kind of object. `bars` holds
/// the pictures of window titles and may be null.
void SetDefaultGUI(StyleSource* source, Bank* bars = nullptr);

/// The face of a kind of object in a state, or null.
std::vector<StyleImage>* FindTypeImages(int state, int type);
void SetTypeImages(int state, int type, std::vector<StyleImage>* images);

/// The script that sets the looks every program starts with.
WString StyleScript();

} // namespace ambrel
