#include "report/JBC_Reporter.h"

#include "JBC_Texts.h"
#include "app/Helpers.h"
#include "base/Platform.h"
#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/files/IO_StyleSheet.h"
#include "brannlib/pickers/GUIEx_StyleSheetLines.h"
#include "brannlib/run/UTLEx_Space.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "export/dxf/DXF_Business.h"
#include "gui/Progress.h"
#include "job/JobXml.h"
#include "job/Media.h"
#include "model/JBC_AppModel.h"

namespace JBC {
namespace {
namespace fs = std::filesystem;
constexpr int XML_Written = 8001;
constexpr uint64_t REPORT_SIZE = 1 << 20;

// TesXML 1.6 to 2.0 are the schemas 0 to 4. Another one: that of the host's choice.
void ChooseSchema(const IO::StyleSheetInfo& sheet, QVB::Qvb2XmlConfigC& config) {
  constexpr int oldest = 16, newest = 20;
  const int version = sheet.tesXmlMajor * 10 + sheet.tesXmlMinor;
  if (version >= oldest && version <= newest)
    config.schema = version - oldest;
  else
    UTLEx::ThisAppC::Log().Write(LOG::Warning, "Unknown TesXML version %d.%d", sheet.tesXmlMajor, sheet.tesXmlMinor);
}
}

bool Reporter::CreateReport(fs::path& result, const StringC& styleSheet, int reportKind) {
  IO::StyleSheetInfo sheet;
  if (!QTN_ASSERT(IsReport(reportKind)) || !IO::ReadStyleSheetInfo(styleSheet, sheet).IsEmpty() ||
      !m_model.StoreDbTask())  // the report shows it
    return false;
  const StringC extension = sheet.fileExt.IsEmpty() ? StringC(L"xml") : sheet.fileExt;
  const fs::path path =
      GetAttachmentFolder(*m_model.GetTaskJob(), true) / (GetAttachmentName(reportKind) + L"." + extension).ToPath();
  const auto write = [&](const StringC& xml) {
    QVB::Qvb2XmlConfigC config{.database = m_model.GetTaskJob(),
                               .file = xml.ToPath(),
                               .appId = JBC_APP_ID,
                               .appName = L"JobCourier",
                               .rawObservations = false,
                               .images = false};
    ChooseSchema(sheet, config);
    return QVB::WriteJobXml(config) == XML_Written;
  };
  StringC error;
  if (IO::WriteReport(StringC::FromPath(path), styleSheet, REPORT_SIZE, write, error) != IO::RP_Done) {
    UTLEx::ThisAppC::Log().Write(LOG::Error, "Report %s: %s", styleSheet, error);
    return false;
  }
  result = path;
  AttachFile(path);
  return true;
}

bool Reporter::ExportDxf(fs::path& result) {
  constexpr double symbolShare = 0.0075;  // of the smaller side of the plot
  const auto& points = m_model.GetTask().Points;
  if (points.empty()) return false;
  const auto getRange = [&](double PlanePointS::*axis) {
    const auto value = [&](const TaskPoint& point) { return point.design.*axis; };
    const auto [low, high] = std::ranges::minmax_element(points, {}, value);
    return value(*high) - value(*low);
  };
  const fs::path path =
      GetAttachmentFolder(*m_model.GetTaskJob(), true) / GetDrawingName(m_model.GetTask().Name).ToPath();
  DXF::DxfBusiness drawing;
  drawing.GetConfig().m_fSymbolSize =
      float(symbolShare * std::min(getRange(&PlanePointS::easting), getRange(&PlanePointS::northing)));
  if (!drawing.Export(StringC::FromPath(path))) return false;
  result = path;
  AttachFile(path);
  return true;
}

bool Reporter::ZipJob(fs::path& result) {
  const fs::path attachments = GetAttachmentFolder(*m_model.GetTaskJob(), true), folder = attachments.parent_path();
  const StringC target = StringC::FromPath(attachments / GetJobArchiveName(m_model.GetTask().Name).ToPath());
  std::vector<StringC> parts;
  uint64_t size = 0;
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error)) {
    const bool isJournal = entry.path().string().ends_with("-journal");  // an empty one: nothing is being written now
    if (isJournal || entry.path().filename() == attachments.filename() || BSS::IsHidden(entry.path())) continue;
    parts.push_back(StringC::FromPath(entry.path()));
    size += entry.is_directory(error) ? IO::Directory::GetSize(parts.back()) : IO::File::GetSize(parts.back());
  }
  if (parts.empty() || !UTLEx::CmdCheckFreeSpace(target, size, true).Execute()) return false;
  const GUI::BusyC busy;
  IO::ReplaceFileC archive(target);
  if (!PLT::ZipFolder(archive.GetPath(), parts, StringC::FromPath(folder)) || !archive.Commit()) return false;
  result = target.ToPath();
  return true;
}

// So that the job's own lists show it. The file is there whether or not they do.
void Reporter::AttachFile(const fs::path& path) {
  constexpr int nameLength = ODM::DbAttachmentC::MAX_NAME_SIZE;
  const StringC name = (L"JBC_" + StringC::FromPath(path.stem())).Left(nameLength),
                place = StringC::FromPath(fs::path(".") / path.parent_path().filename() / path.filename());
  ODM::DbDatabaseC* job = m_model.GetTaskJob();
  ABL::WriteToJob(job, [&] {
    for (const auto& attachment : ODM::DbAttachmentExtentC(*job).Select()) {
      if (attachment->GetName() == name) return attachment->SetPath(place), true;
    }
    const auto attachment = job->Create<ODM::DbAttachmentC>();
    attachment->SetName(name);
    attachment->SetPath(place);
    return true;
  });
}
}
