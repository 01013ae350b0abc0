#pragma once

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"

#include <gtest/gtest.h>

namespace ambrel {

/// Provides a root object with a bitmap instead of a screen.
class GuiFixture : public ::testing::Test {
protected:
    GuiFixture() {
        Preferences().SetDefaults();
        picture = std::make_shared<Bitmap>();
        picture->Create({.width = 100, .height = 80, .depth = 32});
        root.SetBitmap(picture);
        root.Create(nullptr, {tag::Detached(true), tag::Width(100), tag::Height(80)});
    }

    ~GuiFixture() override { DeleteAllQueuedObjects(); }

    /// Draws all objects on a black background.
    void Paint() {
        picture->FillRect(Rect(0, 0, 100, 80), Colour(0, 0, 0));
        root.DrawChildren();
    }
    uint32_t Pixel(int x, int y) const {
        const BitmapLock lock(*picture);
        return picture->GetPixel(x, y);
    }
    /// Creates a bitmap with a single colour.
    static std::shared_ptr<Bitmap> Plain(int width, int height, const Colour& colour) {
        auto bitmap = std::make_shared<Bitmap>();
        bitmap->Create({.width = width, .height = height, .depth = 32});
        bitmap->FillRect(Rect(0, 0, width, height), colour);
        return bitmap;
    }
    GuiPtr<> Patch(GObject* parent, double x, double y, double width, double height, const Colour& colour,
                   TagList more = {}) {
        GuiPtr<> object(new GObject);
        object->SetBitmap(Plain(static_cast<int>(width), static_cast<int>(height), colour));
        TagList tags{tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
        object->Create(parent, tags.Add(more));
        return object;
    }

    std::shared_ptr<Bitmap> picture;
    GObject root;
};

} // namespace ambrel
