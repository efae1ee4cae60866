#include "model/MIG_Import.h"

#include "MIG_Texts.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "geometry/Rlx.h"
#include "gui/Progress.h"

namespace MIG {
namespace {
enum { KEY_Import = 105, LONGEST_ID = 16 };
using RecordT = IO::TextRecordC;

bool ReadRlx(const RecordT& line, PegPointC& peg) {
  const auto words = RLX::LineC::Parse(line.GetText(0));
  RLX::PointS point;
  if (!words || !RLX::ParsePoint(*words, point)) return false;
  if (words->Find(83, '1') && std::isnan(point.gradeHeight)) return false;
  peg.PointId = point.id;
  peg.BacksightPointId = point.backsight;
  peg.X = point.easting;
  peg.Y = point.northing;
  peg.Z = point.height;
  peg.GradeHeight = point.gradeHeight;
  return true;
}

bool ReadAscii(const RecordT& line, PegPointC& peg) {
  enum FieldT { F_Id, F_Easting, F_Northing, F_Height, F_GradeHeight, F_Backsight };
  peg.PointId = line.GetText(F_Id);
  peg.BacksightPointId = line.GetText(F_Backsight);
  if (line.GetNumber(F_Easting, peg.X) != RecordT::FT_Ok || line.GetNumber(F_Northing, peg.Y) != RecordT::FT_Ok ||
      line.GetNumber(F_Height, peg.Z) != RecordT::FT_Ok)
    return false;
  return line.GetNumber(F_GradeHeight, peg.GradeHeight) != RecordT::FT_Bad;
}
}

ImporterC::ImporterC(ModelC& model) : m_model(model) {}

std::vector<ABLEx::PointImportI::FormatT> ImporterC::GetFormats() const {
  return {{FMT_Ascii,
           Text(V_MIG_ASCII_FORMAT),
           "*.*",
           IO::F_Data,
           Text(T_MIG_ASCII_FILES),
           Text(L_MIG_ASCII_FORMAT_INFO),
           {.minFields = 4}},
          {FMT_Rlx,
           Text(V_MIG_RLX_FORMAT),
           "*.RLX",
           IO::F_Rlx,
           Text(T_MIG_RLX_FILES),
           Text(L_MIG_RLX_FORMAT_INFO),
           {.separators = {}}}};
}

StringC ImporterC::GetText(int what, int a, int b) const {
  if (what == TXT_Device) return HostText(HOST_FromDevice);
  if (what == TXT_Format) return HostText(HOST_Format);
  static const std::map<int, TextTokenT> texts{{TXT_Title, T_MIG_IMPORT_PEG_POINTS},
                                               {TXT_Progress, I_MIG_IMPORTING_DATA},
                                               {TXT_AskCancel, M_MIG_IMPORT_CANCEL_CONFIRMATION},
                                               {TXT_ChooseFile, M_MIG_NO_FILE_SELECTED},
                                               {ABLEx::IMPORT_Done, M_MIG_IMPORT_DATA_COMPLETE},
                                               {ABLEx::IMPORT_NoFile, M_MIG_IMPORT_FILE_ERROR},
                                               {ABLEx::IMPORT_EmptyFile, M_MIG_IMPORT_FILE_EMPTY},
                                               {ABLEx::IMPORT_NoSpace, M_MIG_IMPORT_NOT_ENOUGH_SPACE},
                                               {ABLEx::IMPORT_Cancelled, M_MIG_IMPORT_CANCELED}};
  const auto token = texts.find(what);
  StringC text = Text(token == texts.end() ? M_MIG_IMPORT_NOT_VALID : token->second);
  if (what == ABLEx::IMPORT_Done) text.Format(text, StringC(std::to_wstring(a)), StringC(std::to_wstring(b)));
  return text;
}

bool ImporterC::Read(const RecordT& line, int format, PegPointC& peg) {
  PegPointC read;
  const bool isRead = format == FMT_Rlx ? ReadRlx(line, read) : ReadAscii(line, read);
  if (!isRead || read.BacksightPointId.GetLength() > LONGEST_ID) return false;
  peg = read;
  return true;
}

bool ImporterC::Fits(const RecordT& line, int format) const {
  PegPointC peg;
  return Read(line, format, peg);
}

bool ImporterC::Take(const RecordT& line, int format, ODM::DbDatabaseC& job) {
  PegPointC peg;
  if (!Read(line, format, peg) || !ClaimId(peg.PointId)) return false;
  ABL::MakeRoom(job, SDI::PositionC::InGrid(peg.Y, peg.X), peg.PointId);
  DatabaseHelperC::CreatePegPoint(peg, m_model.GetApplicationEntry(), job);
  return true;
}

// A peg may stand before its backsight, also in another file.
void ImporterC::OnFinished(ODM::DbDatabaseC& job) {
  GUI::ProgressDialogC progress;
  progress.SetText(Text(I_MIG_VERIFYING_BACKSIGHTS));
  progress.Show();
  ABL::WriteToJob(&job, [&] {
    DatabaseHelperC::LinkBacksights(job);
    return true;
  });
}

std::unique_ptr<GUI::ControllerC> MakeImportController(ABLEx::PointCatalogueI& catalogue, ModelC& model) {
  return std::make_unique<ABLEx::PointImportControllerC>(catalogue, std::make_unique<ImporterC>(model), KEY_Import,
                                                         ABL::LINE_MEASURING_JOB);
}
}
