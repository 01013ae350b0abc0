#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The look of letters, of texts and of button captions.
class FontBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void ClearTextureFilename();
    /// Closes the floating windows of the styles.
    void HideWindows();
    /// How a text grows when its letters change.
    enum class Anchor { TopLeft, Centre, BottomRight };
    Anchor GetAnchor() const;
};

} // namespace ambrel
