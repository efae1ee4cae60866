// Pictures and scans: rays from the tilting axis through the scene.
#include "Camera.h"

#include <jpeglib.h>

#include "Instrument.h"
#include "MeasBase.h"
#include "app/Helpers.h"
#include "base/Cpi.h"
#include "geometry/Mat.h"
#include "measure/Business.h"
#include "measure/Setup.h"

namespace TPI {
namespace {
constexpr int WIDTH = 640, HEIGHT = 480, QUALITY = 85;
constexpr double OVERVIEW_FIELD = 40 * SIM::GON, TELESCOPE_FIELD = 4 * SIM::GON;
constexpr uint32_t SKY = 0x9CC4E8;

uint32_t Shade(uint32_t colour, double facing) {
  const double light = 0.35 + 0.65 * std::clamp(facing, 0.0, 1.0);
  const auto part = [&](int shift) { return uint32_t(((colour >> shift) & 0xFF) * light) << shift; };
  return part(16) | part(8) | part(0);
}

// A direction beside the axis: as the instrument turns for it.
SIM::RayC RayBeside(double hz, double v) {
  double nowHz, nowV;
  const InstrumentC& instrument = InstrumentC::Instance();
  instrument.GetReading(nowHz, nowV);
  if (nowV > ZETA::PI) {
    nowHz += ZETA::PI;
    nowV = 2 * ZETA::PI - nowV;
  }
  return {SIM::TiltingAxis(SIM::Scene().station), SIM::Turned(nowHz - instrument.GetOrientation() + hz),
          std::clamp(nowV + v, 0.0, ZETA::PI)};
}
}

bool WriteJpeg(const std::filesystem::path& file, int width, int height, const std::vector<uint32_t>& rgb) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> out(std::fopen(file.c_str(), "wb"), &std::fclose);
  if (!out) return false;
  jpeg_error_mgr errors;
  jpeg_compress_struct jpeg;
  jpeg.err = jpeg_std_error(&errors);
  errors.error_exit = [](j_common_ptr) { throw std::runtime_error("the picture cannot be written"); };
  jpeg_create_compress(&jpeg);
  std::vector<JSAMPLE> row(size_t(width) * 3);
  try {
    jpeg_stdio_dest(&jpeg, out.get());
    jpeg.image_width = JDIMENSION(width);
    jpeg.image_height = JDIMENSION(height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, QUALITY, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        const uint32_t pixel = rgb[size_t(y) * width + x];
        for (int i = 0; i < 3; ++i) row[size_t(x) * 3 + i] = JSAMPLE(pixel >> (16 - 8 * i));
      }
      JSAMPROW line = row.data();
      jpeg_write_scanlines(&jpeg, &line, 1);
    }
    jpeg_finish_compress(&jpeg);
  } catch (const std::runtime_error&) {  // a full device
    jpeg_destroy_compress(&jpeg);
    return false;
  }
  jpeg_destroy_compress(&jpeg);
  return std::fflush(out.get()) == 0;
}

bool HasCamera(CFA::CameraT camera) {
  return SIM::Scene().hasTps &&
         SIM::Scene().features.count(camera == CFA::CT_Overview ? CPI::FEATURE_OverviewCamera
                                                                : CPI::FEATURE_TelescopeCamera) > 0;
}

void CameraC::SetLinkImageHandler(std::unique_ptr<ABL::LinkImageHandlerI> handler) { m_handler = std::move(handler); }
ABL::LinkImageHandlerI* CameraC::GetLinkImageHandler() const { return m_handler.get(); }

bool CameraC::GetPicture(CFA::CameraT camera, int width, int height, std::vector<uint32_t>& rgb) const {
  if (!HasCamera(camera) || width <= 0 || height <= 0) return false;
  rgb = Render(RayBeside, camera == CFA::CT_Overview ? OVERVIEW_FIELD : TELESCOPE_FIELD, width, height);
  return true;
}

std::vector<uint32_t> Render(const RayFnT& beside, double field, int width, int height) {
  std::vector<uint32_t> rgb(size_t(width) * size_t(height));
  const double pixel = field / width,
               slant = std::max(0.1, std::sin(beside(0, 0).zenith));  // the circle is narrower up there
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const auto ray = beside((x + 0.5 - width / 2.0) * pixel / slant, (y + 0.5 - height / 2.0) * pixel);
      const auto hit = SIM::WorldC::Instance().Look(ray, {0.04, 0});
      rgb[size_t(y) * width + x] = hit ? Shade(hit->colour, hit->facing) : SKY;
    }
  return rgb;
}

CameraC* SensorC::GetCamera() {
  static CameraC camera;
  return HasCamera(CFA::CT_Overview) || HasCamera(CFA::CT_Telescope) ? &camera : nullptr;
}

ODM::DbImgImageRefC StorePicture(CFA::CameraT camera, const ODM::DbTechnicalPointRefC& point) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  CameraC* source = SensorC::Instance()->GetCamera();
  std::vector<uint32_t> rgb;
  if (!job || !source || !source->GetPicture(camera, WIDTH, HEIGHT, rgb)) return {};

  const double now = BSS::ClockC::Instance().Now();
  int y, mo, d, h, mi;
  double s;
  ZETA::MjdToCalendar(now, y, mo, d, h, mi, s);
  const auto folder = ODM::GetPictureFolder(*job);
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  const std::string stem = StrFormatA("IMG_%04d%02d%02d_%02d%02d%02d", y, mo, d, h, mi, int(s));
  std::string name = stem;
  for (int i = 2; std::filesystem::exists(folder / (name + ".jpg"), error); ++i) name = StrFormatA("%s_%d", stem, i);
  if (!WriteJpeg(folder / (name + ".jpg"), WIDTH, HEIGHT, rgb)) {
    std::filesystem::remove(folder / (name + ".jpg"), error);
    return {};
  }

  ABL::TransactionManagerC guard;
  try {
    double hz = 0, v = 0;
    InstrumentC::Instance().GetReading(hz, v);
    SDI::ImgImageC picture;
    picture.SetFileName(StringC(name));
    picture.SetFileKind(SDI::ImgImageC::FK_Jpg);
    picture.SetTime(now);
    picture.SetHzDirection(hz);
    picture.SetSize(WIDTH, HEIGHT);
    if (auto* handler = source->GetLinkImageHandler()) handler->OnAutoLinkImage(picture);
    const auto setup = TBL::STP::SetupHelperC::IsStationOfJob() ? TBL::STP::CurrentRecordsC::GetSetup()
                                                                : ODM::DbTPSInstrumentSetupRefC();
    guard.Begin();
    const auto image = job->Create<ODM::DbImgImageC>();
    image->SetImage(picture);
    image->SetInstrumentSetup(setup);
    if (point.IsValid()) {
      const auto link = job->Create<ODM::DbImgImageInstanceC>();
      link->SetImage(image);
      link->SetOwner(point);
      link->SetTime(now);
    }
    guard.Commit();
    return image;
  } catch (const ODM::DbErrorC& failure) {
    guard.HandleError(failure);
    std::filesystem::remove(folder / (name + ".jpg"), error);
    return {};
  }
}

bool SensorC::Scan(const ScanWindowS& window, const ScanPointFn& take) {
  InstrumentC& instrument = InstrumentC::Instance();
  const InstrumentSetupC& setup = instrument.InForce().setup;
  if (!instrument.Has(TPI::CAP_Scanner) || setup.GetStationId().IsEmpty() || !(window.step > 0)) return false;
  const auto& station = setup.GetStationPosition();
  const CorrectionsC& corrections = instrument.InForce().corrections;
  const double turn = instrument.GetOrientation();
  SIM::NoiseC noise(++SIM::Scene().shots);
  const int columns = int(window.rangeHz / window.step + 1e-9) + 1, rows = int(window.rangeV / window.step + 1e-9) + 1;
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row) {
      const auto ray = RayBeside(column * window.step - window.rangeHz / 2, row * window.step - window.rangeV / 2);
      const auto hit = SIM::WorldC::Instance().Look(ray, {0, 0});
      if (!hit || !hit->prism.empty()) continue;
      double level = 0, up = 0;
      MAT::ReduceDistance(hit->distance + noise(0.0006 + 1e-6 * hit->distance), ray.zenith, corrections, level, up);
      const double azimuth = ray.azimuth + turn;
      const SDI::CoordinatePointC point(station.GetOrd1() + level * std::cos(azimuth),
                                        station.GetOrd2() + level * std::sin(azimuth),
                                        station.GetOrd3() + setup.GetInstrumentHeight() + up);
      if (!take(point, uint16_t(65535 * hit->facing), hit->colour)) return false;
    }
  return true;
}
}
