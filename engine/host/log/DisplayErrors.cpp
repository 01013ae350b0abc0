#include "engine/host/log/Log.h"

namespace ambrel {

namespace {

constexpr uint32_t Code(uint32_t number) {
    return 0x88760000 | number;
}

struct DisplayError {
    uint32_t code;
    const char* name;
    const char* meaning;
};

// clang-format off
constexpr DisplayError displayErrors[] = {
    {0, "DD_OK", "The request completed successfully."},
    {Code(5), "DDERR_ALREADYINITIALIZED", "The object has already been initialized."},
    {Code(574), "DDERR_BLTFASTCANTCLIP", "A clipper is attached to a surface that cannot be copied to with clipping this way."},
    {Code(10), "DDERR_CANNOTATTACHSURFACE", "A surface cannot be attached to another requested surface."},
    {Code(20), "DDERR_CANNOTDETACHSURFACE", "A surface cannot be detached from another requested surface."},
    {Code(585), "DDERR_CANTCREATEDC", "The system cannot create any more device contexts, or the surface has a palette of its own."},
    {Code(583), "DDERR_CANTDUPLICATE", "Primary and 3D surfaces, and surfaces that were created implicitly, cannot be duplicated."},
    {Code(435), "DDERR_CANTLOCKSURFACE", "Access to this surface is refused, because it belongs to a driver that cannot lock it."},
    {Code(640), "DDERR_CANTPAGELOCK", "An attempt to page-lock a surface failed."},
    {Code(660), "DDERR_CANTPAGEUNLOCK", "An attempt to page-unlock a surface failed."},
    {Code(567), "DDERR_CLIPPERISUSINGHWND", "A clip list cannot be set for a clipper that already watches a window."},
    {Code(400), "DDERR_COLORKEYNOTSET", "No source colour key is specified for this operation."},
    {Code(40), "DDERR_CURRENTLYNOTAVAIL", "No support is currently available."},
    {Code(620), "DDERR_DCALREADYCREATED", "A device context has already been returned for this surface."},
    {Code(699), "DDERR_DEVICEDOESNTOWNSURFACE", "A surface created by one device cannot be used directly by another device."},
    {Code(562), "DDERR_DIRECTDRAWALREADYCREATED", "A display object for this driver has already been created for this process."},
    {Code(55), "DDERR_EXCEPTION", "An exception was encountered while performing the requested operation."},
    {Code(581), "DDERR_EXCLUSIVEMODEALREADYSET", "Exclusive mode has already been set by another process."},
    {Code(691), "DDERR_EXPIRED", "The data has expired and is therefore no longer valid."},
    {0x80004005, "DDERR_GENERIC", "There is an undefined error condition."},
    {Code(90), "DDERR_HEIGHTALIGN", "The height of the provided rectangle is not a multiple of the required alignment."},
    {Code(571), "DDERR_HWNDALREADYSET", "The window of the cooperative level has already been set."},
    {Code(570), "DDERR_HWNDSUBCLASSED", "The window of the cooperative level was subclassed and cannot be restored."},
    {Code(588), "DDERR_IMPLICITLYCREATED", "The surface cannot be restored because it was created implicitly."},
    {Code(95), "DDERR_INCOMPATIBLEPRIMARY", "The request to create the primary surface does not match the existing one."},
    {Code(100), "DDERR_INVALIDCAPS", "One or more of the requested capabilities are incorrect."},
    {Code(110), "DDERR_INVALIDCLIPLIST", "The provided clip list is not supported."},
    {Code(561), "DDERR_INVALIDDIRECTDRAWGUID", "The identifier is not one of a valid display driver."},
    {Code(120), "DDERR_INVALIDMODE", "The requested mode is not supported."},
    {Code(130), "DDERR_INVALIDOBJECT", "The display object that was passed is not valid."},
    {0x80070057, "DDERR_INVALIDPARAMS", "One or more of the parameters passed to the method are incorrect."},
    {Code(145), "DDERR_INVALIDPIXELFORMAT", "The pixel format was invalid as specified."},
    {Code(579), "DDERR_INVALIDPOSITION", "The position of the overlay on the destination is no longer legal."},
    {Code(150), "DDERR_INVALIDRECT", "The provided rectangle was invalid."},
    {Code(521), "DDERR_INVALIDSTREAM", "The specified stream contains invalid data."},
    {Code(592), "DDERR_INVALIDSURFACETYPE", "The surface was of the wrong type."},
    {Code(160), "DDERR_LOCKEDSURFACES", "One or more surfaces are locked, causing the failure of the requested operation."},
    {Code(690), "DDERR_MOREDATA", "There is more data available than the specified buffer can hold."},
    {Code(170), "DDERR_NO3D", "No 3D hardware or emulation is present."},
    {Code(180), "DDERR_NOALPHAHW", "No alpha acceleration hardware is present or available."},
    {Code(575), "DDERR_NOBLTHW", "No copying hardware is present."},
    {Code(205), "DDERR_NOCLIPLIST", "No clip list is available."},
    {Code(568), "DDERR_NOCLIPPERATTACHED", "No clipper is attached to the surface."},
    {Code(210), "DDERR_NOCOLORCONVHW", "No colour-conversion hardware is present or available."},
    {Code(215), "DDERR_NOCOLORKEY", "The surface does not currently have a colour key."},
    {Code(220), "DDERR_NOCOLORKEYHW", "There is no hardware support for the destination colour key."},
    {Code(212), "DDERR_NOCOOPERATIVELEVELSET", "A create function was called before the cooperative level was set."},
    {Code(586), "DDERR_NODC", "No device context has ever been created for this surface."},
    {Code(576), "DDERR_NODDROPSHW", "No raster-operation hardware is available."},
    {Code(563), "DDERR_NODIRECTDRAWHW", "Creating a hardware-only display object is not possible."},
    {Code(222), "DDERR_NODIRECTDRAWSUPPORT", "Support is not possible with the current display driver."},
    {Code(565), "DDERR_NOEMULATION", "Software emulation is not available."},
    {Code(225), "DDERR_NOEXCLUSIVEMODE", "The operation requires the application to have exclusive mode."},
    {Code(230), "DDERR_NOFLIPHW", "Flipping visible surfaces is not supported."},
    {Code(602), "DDERR_NOFOCUSWINDOW", "A device window cannot be made without first setting the focus window."},
    {Code(240), "DDERR_NOGDI", "The system's own drawing is not present."},
    {Code(569), "DDERR_NOHWND", "Clipper notification or the cooperative level needs a window."},
    {Code(591), "DDERR_NOMIPMAPHW", "No mipmap-capable texture mapping hardware is present or available."},
    {Code(250), "DDERR_NOMIRRORHW", "No mirroring hardware is present or available."},
    {Code(630), "DDERR_NONONLOCALVIDMEM", "An attempt was made to allocate non-local video memory from a device that has none."},
    {Code(600), "DDERR_NOOPTIMIZEHW", "The device does not support optimized surfaces."},
    {Code(578), "DDERR_NOOVERLAYDEST", "The overlay is not shown on a destination."},
    {Code(260), "DDERR_NOOVERLAYHW", "No overlay hardware is present or available."},
    {Code(572), "DDERR_NOPALETTEATTACHED", "No palette object is attached to this surface."},
    {Code(573), "DDERR_NOPALETTEHW", "There is no hardware support for 16-colour or 256-colour palettes."},
    {Code(280), "DDERR_NORASTEROPHW", "No appropriate raster-operation hardware is present or available."},
    {Code(290), "DDERR_NOROTATIONHW", "No rotation hardware is present or available."},
    {Code(310), "DDERR_NOSTRETCHHW", "There is no hardware support for stretching."},
    {Code(316), "DDERR_NOT4BITCOLOR", "The surface is not using a 4-bit colour palette and the requested operation requires one."},
    {Code(317), "DDERR_NOT4BITCOLORINDEX", "The surface is not using a 4-bit colour index palette and the requested operation requires one."},
    {Code(320), "DDERR_NOT8BITCOLOR", "The surface is not using an 8-bit colour palette and the requested operation requires one."},
    {Code(580), "DDERR_NOTAOVERLAYSURFACE", "An overlay operation was called for a surface that is no overlay."},
    {Code(330), "DDERR_NOTEXTUREHW", "No texture-mapping hardware is present or available."},
    {Code(582), "DDERR_NOTFLIPPABLE", "An attempt was made to flip a surface that cannot be flipped."},
    {Code(255), "DDERR_NOTFOUND", "The requested item was not found."},
    {0x800401F0, "DDERR_NOTINITIALIZED", "An attempt was made to use an object before it was initialized."},
    {Code(601), "DDERR_NOTLOADED", "The surface is an optimized surface, but it has not yet been allocated any memory."},
    {Code(584), "DDERR_NOTLOCKED", "An attempt was made to unlock a surface that was not locked."},
    {Code(680), "DDERR_NOTPAGELOCKED", "An attempt was made to page-unlock a surface that has no outstanding page locks."},
    {Code(589), "DDERR_NOTPALETTIZED", "The surface being used is not a palette-based surface."},
    {Code(335), "DDERR_NOVSYNCHW", "There is no hardware support for operations synchronized with the vertical blank."},
    {Code(340), "DDERR_NOZBUFFERHW", "There is no hardware support for depth buffers."},
    {Code(350), "DDERR_NOZOVERLAYHW", "The overlay surfaces cannot be layered because the hardware does not support it."},
    {Code(360), "DDERR_OUTOFCAPS", "The hardware needed for the requested operation has already been allocated."},
    {0x8007000E, "DDERR_OUTOFMEMORY", "There is not enough memory to perform the operation."},
    {Code(380), "DDERR_OUTOFVIDEOMEMORY", "There is not enough display memory to perform the operation."},
    {Code(270), "DDERR_OVERLAPPINGRECTS", "The source and destination rectangles are on the same surface and overlap each other."},
    {Code(382), "DDERR_OVERLAYCANTCLIP", "The hardware does not support clipped overlays."},
    {Code(384), "DDERR_OVERLAYCOLORKEYONLYONEACTIVE", "An attempt was made to have more than one colour key active on an overlay."},
    {Code(577), "DDERR_OVERLAYNOTVISIBLE", "The method was called on a hidden overlay."},
    {Code(387), "DDERR_PALETTEBUSY", "Access to this palette is refused because the palette is locked by another thread."},
    {Code(564), "DDERR_PRIMARYSURFACEALREADYEXISTS", "This process has already created a primary surface."},
    {Code(566), "DDERR_REGIONTOOSMALL", "The region passed to the clip list is too small."},
    {Code(410), "DDERR_SURFACEALREADYATTACHED", "An attempt was made to attach a surface to another surface to which it is already attached."},
    {Code(420), "DDERR_SURFACEALREADYDEPENDENT", "An attempt was made to make a surface a dependency of another surface on which it already depends."},
    {Code(430), "DDERR_SURFACEBUSY", "Access to the surface is refused because the surface is locked by another thread."},
    {Code(440), "DDERR_SURFACEISOBSCURED", "Access to the surface is refused because the surface is obscured."},
    {Code(450), "DDERR_SURFACELOST", "The surface memory is gone and must be restored."},
    {Code(460), "DDERR_SURFACENOTATTACHED", "The requested surface is not attached."},
    {Code(470), "DDERR_TOOBIGHEIGHT", "The requested height is too large."},
    {Code(480), "DDERR_TOOBIGSIZE", "The requested size is too large, although its width and height are valid individually."},
    {Code(490), "DDERR_TOOBIGWIDTH", "The requested width is too large."},
    {0x80004001, "DDERR_UNSUPPORTED", "The operation is not supported."},
    {Code(510), "DDERR_UNSUPPORTEDFORMAT", "The pixel format requested is not supported."},
    {Code(520), "DDERR_UNSUPPORTEDMASK", "The bitmask in the pixel format requested is not supported."},
    {Code(590), "DDERR_UNSUPPORTEDMODE", "The display is currently in an unsupported mode."},
    {Code(537), "DDERR_VERTICALBLANKINPROGRESS", "A vertical blank is in progress."},
    {Code(695), "DDERR_VIDEONOTACTIVE", "The video port is not active."},
    {Code(540), "DDERR_WASSTILLDRAWING", "The previous copying operation is incomplete."},
    {Code(587), "DDERR_WRONGMODE", "The surface cannot be restored because it was created in a different mode."},
    {Code(560), "DDERR_XALIGN", "The rectangle was not horizontally aligned on a required boundary."},
};
// clang-format on

} // namespace

void LogDirectDrawError(uint32_t result) {
    for (const DisplayError& error : displayErrors)
        if (error.code == result) return LogPrintf("%hs\n   %hs\n", error.name, error.meaning);
    LogPrintf("unsupported error\n");
}

} // namespace ambrel
