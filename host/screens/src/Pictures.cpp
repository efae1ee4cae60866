#include "Pictures.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "gui/Message.h"
#include "job/Media.h"
#include "measure/Sensor.h"

namespace ABL::Screens {
bool StorePicture(const std::string& stem, const StringC& name, int width, int height,
                  const std::vector<uint32_t>& rgb) {
  ODM::DbDatabaseC* job = GetMeasJob();
  if (!QTN_ASSERT(job)) return false;
  const auto folder = ODM::GetPictureFolder(*job);
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  std::filesystem::path file;
  for (int number = 1; file.empty() || std::filesystem::exists(file); ++number) {
    file = folder / (stem + std::to_string(number) + ".jpg");
  }
  const bool isWritten = !rgb.empty() && TPI::WriteJpeg(file, width, height, rgb);
  if (!isWritten) GUI::ShowInfo(HostText(HOST_FileNotWritten));
  const bool isStored = isWritten && WriteToJob(job, [&] {
                          auto image = job->Create<ODM::DbImgImageC>();
                          image->SetFileName(StringC::FromPath(file.stem()));
                          image->SetFileKind(SDI::ImgImageC::FK_Jpg);
                          image->SetTime(BSS::ClockC::Instance().Now());
                          image->SetName(name);
                          image->SetSize(width, height);
                          return true;
                        });
  if (!isStored) std::filesystem::remove(file, error);
  return isStored;
}
}
