#include <cairo.h>

#include "Raster.h"

#ifdef VIREO_SANITIZE
#include <sanitizer/lsan_interface.h>
#endif

namespace GSV {
namespace {
#ifdef VIREO_SANITIZE
using FontScopeC = __lsan::ScopedDisabler;  // the font library keeps what it has found until the program ends
#else
struct FontScopeC {
  FontScopeC() {}
};
#endif

class CairoPainterC final : public RasterI {
 public:
  CairoPainterC(int width, int height)
      : m_surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height)), m_cairo(cairo_create(m_surface)) {
    const FontScopeC fonts;
    cairo_select_font_face(m_cairo, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_line_cap(m_cairo, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(m_cairo, CAIRO_LINE_JOIN_ROUND);
    cairo_set_fill_rule(m_cairo, CAIRO_FILL_RULE_EVEN_ODD);
    Clear();
  }
  ~CairoPainterC() override {
    cairo_destroy(m_cairo);
    cairo_surface_destroy(m_surface);
  }
  CairoPainterC(const CairoPainterC&) = delete;
  bool IsGood() const { return cairo_status(m_cairo) == CAIRO_STATUS_SUCCESS; }
  void Clear() override {
    Colour(0xFFFFFFFF);
    cairo_paint(m_cairo);
  }
  bool WritePng(const std::filesystem::path& file) override {
    return cairo_surface_write_to_png(m_surface, file.c_str()) == CAIRO_STATUS_SUCCESS;
  }

  std::vector<uint32_t> GetPixels() const override {
    cairo_surface_flush(m_surface);
    const unsigned char* data = cairo_image_surface_get_data(m_surface);
    const size_t width = size_t(cairo_image_surface_get_width(m_surface));
    const size_t height = size_t(cairo_image_surface_get_height(m_surface));
    std::vector<uint32_t> rgb(width * height);
    for (size_t y = 0; y < height; ++y)
      std::memcpy(&rgb[y * width], data + y * size_t(cairo_image_surface_get_stride(m_surface)), 4 * width);
    return rgb;
  }

  void Line(const std::vector<PixelS>& line, LineStyleT style, int width, uint32_t argb) override {
    static const std::map<int, std::vector<double>> DASHES = {
        {LS_Dash, {10, 7}}, {LS_Dot, {1, 6}}, {LS_DashDot, {10, 6, 1, 6}}, {LS_DashDotDot, {10, 6, 1, 6, 1, 6}}};
    const auto dashes = DASHES.find(style);
    if (dashes != DASHES.end())
      cairo_set_dash(m_cairo, dashes->second.data(), static_cast<int>(dashes->second.size()), 0);
    Path(line);
    Colour(argb);
    cairo_set_line_width(m_cairo, width);
    cairo_stroke(m_cairo);
    if (dashes != DASHES.end()) cairo_set_dash(m_cairo, nullptr, 0, 0);
  }
  void Polygon(const std::vector<PixelS>& ring, uint32_t argb) override {
    Path(ring);
    cairo_close_path(m_cairo);
    Colour(argb);
    cairo_fill(m_cairo);
  }
  void Text(PixelS at, const StringC& text, uint32_t argb) override { Text(at, text, argb, 18); }
  void LargeText(PixelS at, const StringC& text, uint32_t argb) override { Text(at, text, argb, 32); }
  double GetWidth(const StringC& text) override { return Measure(text.ToUtf8(), 18); }
  void Image(PixelS at, const StringC& resource) override {
    cairo_surface_t* image = cairo_image_surface_create_from_png(resource.ToUtf8().c_str());
    if (cairo_surface_status(image) == CAIRO_STATUS_SUCCESS) {
      const double x = at.x - cairo_image_surface_get_width(image) / 2.0,
                   y = at.y - cairo_image_surface_get_height(image) / 2.0;
      cairo_save(m_cairo);
      cairo_set_source_surface(m_cairo, image, x, y);
      cairo_paint(m_cairo);
      cairo_restore(m_cairo);
    }
    cairo_surface_destroy(image);
  }
  void Picture(int width, int height, const std::vector<uint32_t>& rgb, double scale) override {
    auto* pixels = reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(rgb.data()));
    cairo_surface_t* image = cairo_image_surface_create_for_data(pixels, CAIRO_FORMAT_RGB24, width, height, width * 4);
    cairo_save(m_cairo);
    cairo_scale(m_cairo, scale, scale);
    cairo_set_source_surface(m_cairo, image, 0, 0);
    cairo_pattern_set_filter(cairo_get_source(m_cairo), CAIRO_FILTER_NEAREST);
    cairo_paint(m_cairo);
    cairo_restore(m_cairo);
    cairo_surface_destroy(image);
  }

 private:
  double Measure(const std::string& utf8, double height) {
    if (utf8 == m_measured.text && height == m_measured.height) return m_measured.width;  // it is written next
    const FontScopeC fonts;
    cairo_set_font_size(m_cairo, height);
    cairo_text_extents_t size;
    cairo_text_extents(m_cairo, utf8.c_str(), &size);
    m_measured = {utf8, height, size.x_advance};
    return size.x_advance;
  }
  void Text(PixelS at, const StringC& text, uint32_t argb, double height) {
    const FontScopeC fonts;
    const std::string utf8 = text.ToUtf8();
    const double width = Measure(utf8, height);
    Colour(0xC8FFFFFF);
    cairo_rectangle(m_cairo, at.x - 2, at.y - height * 0.55, width + 4, height * 1.1);
    cairo_fill(m_cairo);
    Colour(argb);
    cairo_move_to(m_cairo, at.x, at.y + height * 0.36);
    cairo_show_text(m_cairo, utf8.c_str());
  }
  void Path(const std::vector<PixelS>& points) {
    cairo_new_path(m_cairo);
    for (const PixelS& p : points) cairo_line_to(m_cairo, p.x, p.y);
  }
  void Colour(uint32_t argb) {
    if (std::exchange(m_colour, argb) == argb) return;
    const auto part = [&](int shift) { return (argb >> shift & 0xFF) / 255.0; };
    cairo_set_source_rgba(m_cairo, part(16), part(8), part(0), part(24));
  }
  cairo_surface_t* m_surface;
  cairo_t* m_cairo;
  std::optional<uint32_t> m_colour;
  struct {
    std::string text;
    double height, width;
  } m_measured{};
};
}

std::unique_ptr<RasterI> RasterI::Create(int width, int height) {
  auto painter = std::make_unique<CairoPainterC>(width, height);
  return painter->IsGood() ? std::move(painter) : nullptr;
}

std::vector<uint32_t> Render(const GeospatialViewCtrlC& ctrl, int width, int height) {
  const std::unique_ptr<RasterI> raster = RasterI::Create(width, height);
  if (!raster) return {};
  Paint(ctrl, *raster, width, height);
  return raster->GetPixels();
}

bool RenderPng(const GeospatialViewCtrlC& ctrl, const std::filesystem::path& file, int width, int height) {
  const std::unique_ptr<RasterI> raster = RasterI::Create(width, height);
  if (!raster) return false;
  Paint(ctrl, *raster, width, height);
  return raster->WritePng(file);
}
}
