#include "model/PRY_PlumbLog.h"

#include "base/SafeFile.h"
#include "base/Zeta.h"

namespace PRY {
namespace {
constexpr const wchar_t* HEADER =
    L"StationID,PointID,DeltaX,DeltaY,DeltaZ,Face,Hz Angle,Vt Angle,Slope Distance,Compensator Cross,"
    L"Compensator Length,Tilting Axis Error,Date,Time\n";

double ToGon(double angle) { return ZETA::ConvertAngle(angle, 0, 1); }

// An id may hold what separates the columns.
StringC Field(const StringC& text) {
  if (text.FindOneOf(L",\"") < 0) return text;
  StringC quoted = text;
  quoted.Replace(L"\"", L"\"\"");
  return L"\"" + quoted + L"\"";
}
StringC Field(double metres) { return GMP::IsNAN(metres) ? StringC() : StringC::Formatted(L"%f", metres); }

StringC FaceName(int face) {
  using DataT = SDI::TPSMeasDataC;
  return face == DataT::FK_Face1   ? L"Face1"
         : face == DataT::FK_Face2 ? L"Face2"
         : face == DataT::FK_Mean  ? L"Mean"
                                   : L"";
}

StringC DateAndTime(double day) {
  constexpr long long tenthsOfDay = 864'000;
  const long long tenths = std::llround(day * tenthsOfDay), ofDay = tenths % tenthsOfDay;
  int y, mo, d, h, mi;
  double s;
  ZETA::MjdToCalendar(double(tenths / tenthsOfDay), y, mo, d, h, mi, s);
  return StringC::Formatted(L"%02d/%02d/%04d,%02d:%02d:%02d.%01d", d, mo, y, int(ofDay / 36'000), int(ofDay / 600 % 60),
                            int(ofDay / 10 % 60), int(ofDay % 10));
}

bool Put(std::FILE* file, const StringC& text) {
  const std::string bytes = text.ToAscii();
  return std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0;
}

// A new file gets its header, one that was cut off in a row its line end.
bool EndLastLine(std::FILE* file) {
  if (std::fseek(file, 0, SEEK_END) != 0) return false;
  if (std::ftell(file) == 0) return Put(file, HEADER);
  std::fseek(file, -1, SEEK_END);
  const bool isEnded = std::fgetc(file) == '\n';
  return std::fseek(file, 0, SEEK_END) == 0 && (isEnded || Put(file, L"\n"));
}
}

StringC FormatLogLine(const StringC& station, const StringC& pointId, const PrismCalcResult& result,
                      double tiltingAxisError) {
  const auto& m = result.measurement;
  return StringC::Formatted(L"%s,%s,%s,%s,%s,%s,%.5f,%.5f,%.4f,%.5f,%.5f,%.5f,%s", Field(station), Field(pointId),
                            Field(result.deltaX), Field(result.deltaY), Field(result.deltaZ), FaceName(m.GetFaceKind()),
                            ToGon(m.GetHzAngle()), ToGon(m.GetVAngle()), m.GetSlopeDist(),
                            ToGon(m.GetInclinationCross()), ToGon(m.GetInclinationLength()), ToGon(tiltingAxisError),
                            DateAndTime(m.GetTime()));
}

bool PlumbLogC::WriteLine(const StringC& folder, const StringC& name, const StringC& line) {
  if (m_stopped || folder.IsEmpty() || !IO::Path::IsValidFileName(name)) return false;
  const StringC extension = BSS::HasExtension(name.ToPath()) ? L"" : L".log";
  const auto file = IO::Utils::OpenFile(IO::Path::Combine(folder, name + extension), L"a+");
  return file && EndLastLine(file.get()) && Put(file.get(), line + L"\n");
}

bool PlumbLogC::SendLine(int port, const StringC& line) {
  if (!m_device || m_port != port) {
    constexpr int bufferSize = 512;
    m_port = port;
    m_device = std::make_unique<ABL::ApplRemoteInterfaceC>(bufferSize);
    if (!m_device->AttachToInterface(ABL::ApplRemoteInterfaceC::ApplInterfaceT(port))) m_device.reset();
  }
  const std::string bytes = line.ToAscii() + "\n";
  if (m_device && m_device->Send(bytes.data(), uint16_t(bytes.size()))) return true;
  m_device.reset();
  return false;
}

void PlumbLogC::Close() { m_device.reset(); }
void PlumbLogC::Stop() { m_stopped = true; }
}
