#include "export/run/EXP_Failure.h"

#include <ios>

#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace EXP {
uint64_t GetFreeSpace(const StringC& folder) {
  uint64_t bytes = 0;
  if (const unsigned device = IO::Utils::GetDeviceCPI(folder); device != 0)
    return CPI::Sensor()->GetFreeSpaceOnDevice(device, &bytes) == CPI::RC_OK ? bytes : UINT64_MAX;
  std::error_code error;
  const auto space = std::filesystem::space(folder.ToPath(), error);
  return error ? UINT64_MAX : space.available;
}

ResultT GetFileFailure(const StringC& folder) { return GetFreeSpace(folder) < SPACE_MARGIN ? RC_NoSpace : RC_File; }

ResultT ToResult(const StringC& folder) {
  LOG::ChannelC& log = UTLEx::ThisAppC::Log();
  try {
    throw;
  } catch (const ODM::DbErrorC& error) {
    log.Write(LOG::Error, "Export: job error %d: %s (%s)", error.GetErrorCode(), error.what(), error.GetPlace());
    return RC_Database;
  } catch (const IO::IOException& error) {
    log.Write(LOG::Error, "%s: %s", error.Source, error.Message);
    return GetFileFailure(folder);
  } catch (const std::system_error& error) {  // of files and of streams
    log.Write(LOG::Error, "Export: %s", error.what());
    return error.code() == std::errc::no_space_on_device ? RC_NoSpace : GetFileFailure(folder);
  }
}
}
