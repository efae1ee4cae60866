// Pictures as files. A pixel is 0xAARRGGBB, which lies in memory as blue, green, red, alpha.
#include <jpeglib.h>
#include <png.h>

#include "measure/Sensor.h"

namespace TPI {
namespace {
constexpr uint64_t LARGEST = 100'000'000;  // pixels; more than any camera takes
constexpr uint32_t OPAQUE = 0xFF000000;

bool IsUsable(uint64_t width, uint64_t height) { return width > 0 && height > 0 && width * height <= LARGEST; }

bool ReadPng(const std::filesystem::path& file, int& width, int& height, std::vector<uint32_t>& argb) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  const std::unique_ptr<png_image, void (*)(png_image*)> end(&image, &png_image_free);
  if (!png_image_begin_read_from_file(&image, file.c_str()) || !IsUsable(image.width, image.height)) return false;
  image.format = PNG_FORMAT_BGRA;
  std::vector<uint32_t> pixels(size_t(image.width) * image.height);
  if (!png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr)) return false;
  width = int(image.width);
  height = int(image.height);
  argb = std::move(pixels);
  return true;
}

bool ReadJpeg(const std::filesystem::path& file, int& width, int& height, std::vector<uint32_t>& argb) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> in(std::fopen(file.c_str(), "rb"), &std::fclose);
  if (!in) return false;
  jpeg_error_mgr errors;
  jpeg_decompress_struct jpeg;
  jpeg.err = jpeg_std_error(&errors);
  errors.error_exit = [](j_common_ptr) { throw std::runtime_error("the picture cannot be read"); };
  errors.output_message = [](j_common_ptr) {};
  jpeg_create_decompress(&jpeg);
  const std::unique_ptr<jpeg_decompress_struct, void (*)(jpeg_decompress_struct*)> end(&jpeg, &jpeg_destroy_decompress);
  try {
    jpeg_stdio_src(&jpeg, in.get());
    jpeg_read_header(&jpeg, TRUE);
    if (!IsUsable(jpeg.image_width, jpeg.image_height)) return false;
    jpeg.out_color_space = JCS_RGB;
    jpeg_start_decompress(&jpeg);
    std::vector<JSAMPLE> row(size_t(jpeg.output_width) * 3);
    std::vector<uint32_t> pixels;
    pixels.reserve(size_t(jpeg.output_width) * jpeg.output_height);
    while (jpeg.output_scanline < jpeg.output_height) {
      JSAMPROW line = row.data();
      jpeg_read_scanlines(&jpeg, &line, 1);
      for (size_t i = 0; i < row.size(); i += 3)
        pixels.push_back(OPAQUE | uint32_t(row[i]) << 16 | uint32_t(row[i + 1]) << 8 | row[i + 2]);
    }
    jpeg_finish_decompress(&jpeg);
    width = int(jpeg.output_width);
    height = int(jpeg.output_height);
    argb = std::move(pixels);
    return true;
  } catch (const std::runtime_error&) {
    return false;
  }
}
}

bool ReadPicture(const std::filesystem::path& file, int& width, int& height, std::vector<uint32_t>& argb) {
  return ReadPng(file, width, height, argb) || ReadJpeg(file, width, height, argb);
}

bool WritePng(const std::filesystem::path& file, int width, int height, const std::vector<uint32_t>& argb) {
  if (width <= 0 || height <= 0 || argb.size() != size_t(width) * size_t(height)) return false;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(width);
  image.height = png_uint_32(height);
  image.format = PNG_FORMAT_BGRA;
  return png_image_write_to_file(&image, file.c_str(), 0, argb.data(), 0, nullptr) != 0;
}
}
