#pragma once

#include <cstddef>
#include <cstdint>

// The graphics back end. One thread makes all OpenGL calls: that of the window, inside the
// functions of this header, with the context current. All other threads record work for it.
namespace kiv::gpu {

// Loads OpenGL and makes what every frame needs. False, with a line in the log, when the context is
// too old.
bool Start();
// Drops the rest of the recorded work and releases everything. Waiting threads go on.
void Stop();

// Does recorded work until a new picture is ready to be shown, or the time is over. Returns whether
// there is one.
bool Execute(int milliseconds);
// Sets whether the frames that follow are drawn. If not, only their textures are kept up to date.
void SetDrawing(bool draws);
// Draws the last picture into the window's frame buffer; with bars at its sides when its shape
// differs and `letterbox` is set, else stretched.
void DrawPicture(int width, int height, bool letterbox);
// To be called once the window shows it: the title's drawing thread waits for this.
void PictureShown();

// Figures about the last whole frame.
struct Statistics {
  uint32_t frame, draw_calls;
  size_t texture_bytes, buffer_bytes;
};
Statistics GetStatistics();

}  // namespace kiv::gpu
