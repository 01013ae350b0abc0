#include "engine/hardware/DisplayAbilities.h"

#include "engine/gui/base/DisplayDevices.h"

#include <algorithm>
#include <iterator>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel {

namespace {

std::vector<std::string> Words(const char* text) {
    std::istringstream in(text);
    return {std::istream_iterator<std::string>(in), {}};
}

/// What a display could be asked for when graphics cards did the drawing. All pictures are made by the
/// processor now, which has a part of it and needs none of the rest.
struct AbilityGroup {
    const char* heading;
    const char* prefix;
    const char* names;
    const char* present;
};

constexpr AbilityGroup Groups[] = {
    {"\n     dwCaps", "DDCAPS_",
     "DDCAPS_3D ALIGNBOUNDARYDEST ALIGNBOUNDARYSRC ALIGNSIZEDEST ALIGNSIZESRC ALIGNSTRIDE ALPHA BANKSWITCHED "
     "BLT BLTCOLORFILL BLTDEPTHFILL BLTFOURCC BLTQUEUE BLTSTRETCH CANBLTSYSMEM CANCLIP CANCLIPSTRETCHED "
     "COLORKEY COLORKEYHWASSIST GDI NOHARDWARE OVERLAY OVERLAYCANTCLIP OVERLAYFOURCC OVERLAYSTRETCH PALETTE "
     "PALETTEVSYNC READSCANLINE VBI ZBLTS ZOVERLAYS",
     "BLT BLTCOLORFILL BLTSTRETCH CANBLTSYSMEM CANCLIP CANCLIPSTRETCHED COLORKEY NOHARDWARE"},
    {"\n     dwCaps2", "DDCAPS2_",
     "AUTOFLIPOVERLAY CANBOBHARDWARE CANBOBINTERLEAVED CANBOBNONINTERLEAVED CANCALIBRATEGAMMA CANDROPZ16BIT "
     "CANFLIPODDEVEN CANRENDERWINDOWED CERTIFIED COLORCONTROLPRIMARY COLORCONTROLOVERLAY COPYFOURCC "
     "FLIPINTERVAL FLIPNOVSYNC NO2DDURING3DSCENE NONLOCALVIDMEM NONLOCALVIDMEMCAPS NOPAGELOCKREQUIRED "
     "PRIMARYGAMMA VIDEOPORT WIDESURFACES",
     "CANRENDERWINDOWED NOPAGELOCKREQUIRED WIDESURFACES"},
    {"\n       Palette:", "DDPCAPS_",
     "1BIT 2BIT 4BIT 8BIT 8BITENTRIES ALLOW256 PRIMARYSURFACE PRIMARYSURFACELEFT VSYNC", ""},
    {"\n       dwFXAlphaCaps", "DDFXALPHACAPS_",
     "BLTALPHAEDGEBLEND BLTALPHAPIXELS BLTALPHAPIXELSNEG BLTALPHASURFACES BLTALPHASURFACESNEG "
     "OVERLAYALPHAEDGEBLEND OVERLAYALPHAPIXELS OVERLAYALPHAPIXELSNEG OVERLAYALPHASURFACES "
     "OVERLAYALPHASURFACESNEG",
     ""},
    {"\n       dwCKeyCaps", "DDCKEYCAPS_",
     "DESTBLT DESTBLTCLRSPACE DESTBLTCLRSPACEYUV DESTBLTYUV DESTOVERLAY DESTOVERLAYCLRSPACE "
     "DESTOVERLAYCLRSPACEYUV DESTOVERLAYONEACTIVE DESTOVERLAYYUV NOCOSTOVERLAY SRCBLT SRCBLTCLRSPACE "
     "SRCBLTCLRSPACEYUV SRCBLTYUV SRCOVERLAY SRCOVERLAYCLRSPACE SRCOVERLAYCLRSPACEYUV SRCOVERLAYONEACTIVE "
     "SRCOVERLAYYUV",
     "SRCBLT"},
    {"\n     dwFXCaps", "DDFXCAPS_",
     "BLTARITHSTRETCHY BLTARITHSTRETCHYN BLTMIRRORLEFTRIGHT BLTMIRRORUPDOWN BLTROTATION BLTROTATION90 "
     "BLTSHRINKX BLTSHRINKXN BLTSHRINKY BLTSHRINKYN BLTSTRETCHX BLTSTRETCHXN BLTSTRETCHY BLTSTRETCHYN "
     "OVERLAYARITHSTRETCHY OVERLAYARITHSTRETCHYN OVERLAYMIRRORLEFTRIGHT OVERLAYMIRRORUPDOWN OVERLAYSHRINKX "
     "OVERLAYSHRINKXN OVERLAYSHRINKY OVERLAYSHRINKYN OVERLAYSTRETCHX OVERLAYSTRETCHXN OVERLAYSTRETCHY "
     "OVERLAYSTRETCHYN",
     "BLTSHRINKX BLTSHRINKY BLTSTRETCHX BLTSTRETCHY"},
};

/// Sizes and limits of such cards.
constexpr const char* Values =
    "dwAlphaBltConstBitDepths dwAlphaBltPixelBitDepths dwAlphaBltSurfaceBitDepths "
    "dwAlphaOverlayConstBitDepths "
    "dwAlphaOverlayPixelBitDepths dwAlphaOverlaySurfaceBitDepths dwCurrVisibleOverlays dwNumFourCCCodes "
    "dwPalCaps "
    "dwSVCaps dwZBufferBitDepths dwMaxVisibleOverlays dwMinOverlayStretch dwMaxOverlayStretch "
    "dwMinLiveVideoStretch dwMaxLiveVideoStretch dwMinHwCodecStretch dwMaxHwCodecStretch dwAlignBoundarySrc "
    "dwAlignSizeSrc dwAlignBoundaryDest dwAlignSizeDest dwAlignStrideAlign ddsCaps dwSVBCaps dwSVBCKeyCaps "
    "dwSVBFXCaps dwVSBCaps dwVSBCKeyCaps dwVSBFXCaps dwSSBCaps dwSSBCKeyCaps dwMaxVideoPorts "
    "dwCurrVideoPorts "
    "dwSVBCaps2 dwNLVBCaps dwNLVBCaps2 dwNLVBCKeyCaps dwNLVBFXCaps";

const char* YesNo(bool value) {
    return value ? "Yes" : "No";
}

void ReportBlits(const std::string& family) {
    constexpr std::string_view memories[] = {"VIDEO", "AGP", "SYSTEM"};
    for (const std::string_view from : memories)
        for (const std::string_view to : memories) {
            // Stretched copies out of AGP memory never had a name.
            if (family == "STRETCH" && (from == "AGP" || (from == "VIDEO" && to == "SYSTEM"))) continue;
            const std::string name = family + std::string(from) + '_' + std::string(to);
            HardwareLogPrintf("          %-26hs : %hs", name, YesNo(from != "AGP" && to != "AGP"));
        }
}

} // namespace

void ReportDisplayAbilities() {
    for (const AbilityGroup& group : Groups) {
        HardwareLogPrintf("%hs", group.heading);
        const std::vector<std::string> present = Words(group.present);
        for (const std::string& name : Words(group.names))
            HardwareLogPrintf("          %hs%hs : %hs", group.prefix, name,
                              YesNo(std::ranges::find(present, name) != present.end()));
    }
    HardwareLogPrintf("\n       Values:");
    for (const std::string& name : Words(Values)) HardwareLogPrintf("          %-30hs : N/A", name);
}

void ReportBlitAbilities() {
    HardwareLogPrintf("\n Summary of Blit Capabilities");
    ReportBlits("");
    ReportBlits("STRETCH");
    ReportBlits("MASK");
    for (const char* memory : {"VIDEO", "AGP", "SYSTEM"})
        HardwareLogPrintf("          %-26hs : %hs", std::string("FILL_") + memory,
                          YesNo(std::string_view(memory) != "AGP"));
    ReportBlits("CLIP");
    ReportBlits("STRETCHCLIP");
}

} // namespace ambrel
