#include <charconv>

#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "geometry/Cvt.h"

namespace CVT {
namespace {
struct ActiveT {
  std::mutex mutex;
  std::shared_ptr<const CoordSystemDefC> definition = std::make_shared<CoordSystemDefC>();
};
ActiveT& Active() {
  static ActiveT active;
  return active;
}

const bool RESETS = (BSS::TestHostC::AtReset([] { SetActiveDefinition(nullptr); }), true);

std::string Text(double v) {  // as short as reads back the same
  char buffer[32];
  return {buffer, std::to_chars(buffer, buffer + sizeof buffer, v).ptr};
}
std::string Text(const std::wstring& name, int kind, const std::vector<double>& values) {
  std::string text = "\"" + StringC(name).ToUtf8() + "\" " + std::to_string(kind) + " (";
  for (size_t i = 0; i < values.size(); ++i) text += (i ? " " : "") + Text(values[i]);
  return text + ")";
}
std::string Text(const TransformationC& t) {
  std::string text = Text(t.name, t.kind, t.values);
  for (const TransformationC& part : t.parts) text += " [" + Text(part) + "]";
  return text;
}
std::string Text(const GridModelC& g) {
  return "\"" + StringC(g.name).ToUtf8() + "\" " + std::to_string(g.kind) + " " + g.file.string();
}
}

bool CoordSystemDefC::IsEmpty() const {
  return kind == CST_None && !ellipsoid && !projection && !datum && !projected && !local && !geoid && !gridShift;
}

void SetActiveDefinition(std::shared_ptr<const CoordSystemDefC> definition) {
  if (!definition) definition = std::make_shared<CoordSystemDefC>();
  const std::lock_guard lock(Active().mutex);
  Active().definition = std::move(definition);
}
std::shared_ptr<const CoordSystemDefC> GetActiveDefinition() {
  const std::lock_guard lock(Active().mutex);
  return Active().definition;
}

std::string Describe(const CoordSystemDefC& d) {
  std::string text = "SYSTEM \"" + StringC(d.name).ToUtf8() + "\" " + std::to_string(d.kind);
  if (d.ellipsoid)
    text += ", ellipsoid \"" + StringC(d.ellipsoid->name).ToUtf8() + "\" " + Text(d.ellipsoid->a) + " " +
            Text(d.ellipsoid->f);
  if (d.projection) text += ", projection " + Text(d.projection->name, d.projection->kind, d.projection->values);
  if (d.datum) text += ", datum " + Text(*d.datum);
  if (d.projected) text += ", projected " + Text(*d.projected);
  if (d.local) text += ", local " + Text(*d.local);
  if (d.geoid) text += ", geoid " + Text(*d.geoid);
  if (d.gridShift) text += ", grid shift " + Text(*d.gridShift);
  return text;
}

ErrorC::ErrorC(int code, const std::string& text) : std::runtime_error(text), m_code(code) {}
int ErrorC::GetErrorCode() const { return m_code; }
void ErrorC::Report() const { LOG::ChannelC::Get("CVT").Write(LOG::Error, "CvtError: %d - %.240s", m_code, what()); }
int ErrorC::ToMessageNumber(int code) {
  switch (code) {
    case 10:
    case 11:
    case 20:
    case 30:
    case 40:
    case 50:
    case 60:
    case 70:
      return MESSAGE_NotConverted;
    case 12:
      return MESSAGE_NoCoordinateSystem;
    case 21:
      return MESSAGE_OutsideProjection;
    case 61:
      return MESSAGE_OutsideGeoidModel;
    case 71:
      return MESSAGE_OutsideCorrectionModel;
    default:
      return MESSAGE_NoUsableCoordinates;
  }
}
}
