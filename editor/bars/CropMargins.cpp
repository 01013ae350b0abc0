#include "editor/bars/CropMargins.h"

#include <algorithm>

namespace ambrel {

namespace {
constexpr double Step = 0.01;
}

void CropMargins::Create(GObject* bar, double x, double y) {
    constexpr const char* captions[] = {"Left Crop", "Top Crop", "Right Crop", "Bottom Crop"};
    for (size_t i = 0; i < margins_.size(); ++i, x += 76) {
        margins_[i].spin =
            MakeSpin(bar, {.x = x, .y = y, .width = 60, .maximum = 0.99, .step = Step, .decimals = 2});
        margins_[i].caption = MakeCaption(bar, x, y, captions[i]);
    }
}

void CropMargins::Show(const Rect& crop) {
    const double values[] = {crop.x, crop.y, 1 - crop.width, 1 - crop.height};
    for (size_t i = 0; i < margins_.size(); ++i) margins_[i].spin->SetValue(values[i], 0, false);
}

Rect CropMargins::GetCrop() const {
    const auto value = [this](Side side) { return margins_[side].spin->GetValue(); };
    return {value(Left), value(Top), 1 - value(Right), 1 - value(Bottom)};
}

void CropMargins::SetEnabled(bool enabled) {
    for (Margin& margin : margins_) ambrel::SetEnabled(*margin.spin, enabled);
}

bool CropMargins::Take(const GObject* sender) {
    const auto changed =
        std::ranges::find_if(margins_, [sender](const Margin& one) { return one.spin.get() == sender; });
    if (changed == margins_.end()) return false;
    SpinObject& other = *margins_[(changed - margins_.begin() + 2) % 4].spin;
    const double most = 1 - changed->spin->GetValue() - Step;
    if (other.GetValue() > most) other.SetValue(most, 0, false);
    return true;
}

} // namespace ambrel
