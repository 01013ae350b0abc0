#pragma once

namespace ambrel {

class Editor;

/// The commands of the Layout menu, on the selected actors.
class ActorLayout {
public:
    explicit ActorLayout(Editor& editor) : editor_(editor) {}

    void AlignToCurrentLeft();
    void AlignToCurrentRight();
    void AlignToCurrentTop();
    void AlignToCurrentBottom();
    void AlignLeft();
    void AlignRight();
    void AlignTop();
    void AlignBottom();
    void SpaceEvenlyAcross();
    void SpaceEvenlyDown();
    void MakeSameWidth();
    void MakeSameHeight();
    void MakeSameSize();
    void CentreHorizontally();
    void CentreVertically();
    void CentreBoth();
    void FlipHorizontally();
    void FlipVertically();
    void FlipBoth();

private:
    Editor& editor_;
};

} // namespace ambrel
