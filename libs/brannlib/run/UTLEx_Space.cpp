#include "brannlib/run/UTLEx_Space.h"

#include "app/AppSystemInfo.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/Platform.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"

namespace UTLEx {
namespace {
constexpr double MIB = 1 << 20;

StringC Size(uint64_t bytes) { return GUIEx::FileSizeToString_IEC(bytes, 3); }
}

CmdCheckFreeSpace::CmdCheckFreeSpace(const StringC& path, uint64_t needed, bool show)
    : m_Path(IO::Path::GetDirectoryName(path)), m_needed(needed), m_show(show) {}

bool CmdCheckFreeSpace::Execute() {
  if (CPI::Sensor()->GetFreeSpaceOnDevice(IO::Utils::GetDeviceCPI(m_Path), &m_FreeSpace) != CPI::RC_OK) {
    QTN_REPORT("!\"CPI::Sensor()->GetFreeSpaceOnDevice(IO::Utils::GetDeviceCPI(m_Path), &m_FreeSpace) == CPI::RC_OK\"");
    if (m_show) GUI::ShowHostMessage(MESSAGE_DeviceNotAvailable);
    return false;
  }
  if (m_needed < m_FreeSpace) return true;
  if (m_show) GUI::ShowHostMessage(MESSAGE_NotEnoughMemory, 0, StringC(std::to_wstring(m_needed >> 10)));
  return false;
}

CmdCheckFreeMemory::CmdCheckFreeMemory(const char* channel) : m_channel(channel) {}
uint64_t CmdCheckFreeMemory::GetAvailable() const { return m_available; }

bool CmdCheckFreeMemory::Measure() {
  PLT::MemoryStatusT status{};
  m_available = PLT::GetMemoryStatus(status) ? status.availPhys : 0;
  return true;
}

bool CmdCheckFreeMemory::Execute() {
  PLT::MemoryStatusT status{};
  m_available = PLT::GetMemoryStatus(status) ? status.availPhys : 0;
  LOG::ChannelC::Get(m_channel.c_str())
      .Write(4, "# Memory free: %.2f MiB \tLoad: %d%%", static_cast<double>(m_available) / MIB, status.loadPercent);
  return true;
}

double CmdCheckFreeMemory::ReportConsumed() {
  PLT::MemoryStatusT status{};
  PLT::GetMemoryStatus(status);
  const auto consumed = static_cast<int64_t>(m_available - status.availPhys);
  const double kib = static_cast<double>(consumed) / 1024;
  LOG::ChannelC& log = LOG::ChannelC::Get(m_channel.c_str());
  log.Write(4, "Available       : %.2f MiB %d b)", static_cast<double>(status.availPhys) / MIB, status.availPhys);
  log.Write(4, "Consumed memory : %.3f KiB %d b)", kib, consumed);
  return kib;
}

MemoryProbe::MemoryProbe(const char* name) : m_name(name) {}
void MemoryProbe::Start() { m_start = PLT::GetWorkingSet(); }

int64_t MemoryProbe::Report() {
  PLT::MemoryStatusT status{};
  PLT::GetMemoryStatus(status);
  const uint64_t now = PLT::GetWorkingSet();
  const auto change = static_cast<int64_t>(now - m_start);
  LOG::ChannelC& log = ThisAppC::Log();
  log.Write(4, "#Memory AvailPhys: %s\tAvailVirtual: %s\tAvailPageFile: %s\tLoad: %d%%", Size(status.availPhys),
            Size(status.availVirtual), Size(status.availPageFile), status.loadPercent);
  log.Write(4, "#MemoryWorkingSet: %s", Size(now));
  log.Write(4, "%s consume %s%s", m_name, change < 0 ? "-" : " ", Size(static_cast<uint64_t>(std::abs(change))));
  return change;
}

void LogFreeSpaceOnDevices(const char* channel) {
  LOG::ChannelC& log = LOG::ChannelC::Get(channel);
  log.Write(4, "Memory devices:");
  for (const unsigned device :
       {CPI::deviceLocalMemory, CPI::deviceCard2, CPI::deviceSystemMemory, CPI::deviceSDCard, CPI::deviceUSB}) {
    StringC name;
    uint64_t free = 0;
    if ((device & ~ABL::AppSystemInfoC::GetDeviceMask()) || !CPI::Sensor()->GetDeviceName(device, 0, name)) continue;
    if (CPI::Sensor()->GetFreeSpaceOnDevice(device, &free) == CPI::RC_OK)
      log.Write(4, " %s free in %s", GUIEx::FileSizeToString_IEC(free, 1), name);
  }
}

bool RequestDevice(unsigned device) {
  while (!(CPI::Sensor()->GetPresentDevices() & device)) {
    const int prompt = device == CPI::deviceSDCard ? MESSAGE_InsertSdCard
                       : device == CPI::deviceUSB  ? MESSAGE_InsertUsbStick
                                                   : 0;
    if (prompt == 0) {
      GUI::ShowHostMessage(MESSAGE_DeviceNotAvailable);
      return false;
    }
    if (GUI::ShowHostMessage(prompt) != GUI::MessageDialogC::MBR_Ok) return false;
  }
  return true;
}

bool ShellOpen(const StringC& file, const StringC& parameters) {
  const int result = parameters.IsEmpty() ? PLT::ShellOpen(file) : PLT::StartProgram(file, parameters);
  if (result > 32) return true;
  ThisAppC::Log().Write(6, "ShellExecuteEx.hInstApp: %d", result);
  QTN_REPORT(result == 2    ? "File not found"
             : result == 3  ? "Path not found"
             : result == 31 ? "File association not available"
                            : "Error");
  return false;
}
}
