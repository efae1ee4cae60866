#include "model/PLS_Import.h"

#include "PLS_Texts.h"
#include "app/GivenPoints.h"
#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "model/PLS_DatabaseHelper.h"

namespace PLS {
namespace {
enum { CHOICE_Angles = 1, KEY_Import = 107 };
constexpr int FIRST_LENGTH = 1;  // behind the name
constexpr double ROUNDING = 1e-9;

using RecordT = IO::TextRecordC;
template <size_t N>
bool ReadLengths(const RecordT& line, int first, std::array<double, N>& lengths) {
  for (size_t i = 0; i < N; ++i)
    if (line.GetLength(first + int(i), lengths[i]) != RecordT::FT_Ok) return false;
  return true;
}
bool IsOptional(RecordT::FieldT result) { return result == RecordT::FT_Ok || result == RecordT::FT_Empty; }
}

ImporterC::ImporterC(ModelC& model) : m_model(model) {}

std::vector<ABLEx::PointImportI::FormatT> ImporterC::GetFormats() const {
  const auto format = [](int id, TextTokenT name, TextTokenT info, int fields) {
    return FormatT{id, Text(name), "*.*", IO::F_Data, Text(T_PLS_ASCII_FILES), Text(info), {.minFields = fields}};
  };
  return {format(FMT_Directions, V_PLS_ASCII_BOT_POINTS_AND_DIRECTIONS, L_PLS_FORMAT_INFO_BOT_POINTS_AND_DIRECTIONS, 6),
          format(FMT_TwoPoints, V_PLS_ASCII_BOT_AND_TOP_POINTS, L_PLS_FORMAT_INFO_BOT_TOP_POINTS_AND_DIRECTIONS, 7)};
}
std::vector<ABLEx::PointImportI::ChoiceT> ImporterC::GetChoices() const {
  constexpr int sexagesimal = 1, degrees = 2;
  const int unit = GUI::ConfigC::Instance()->GetAngleUnit();
  return {{CHOICE_Angles,
           Text(V_PLS_IMPORT_ANGLE_FORMAT),
           {{AF_Gon, HostText(HOST_Gon)},
            {AF_Degrees, HostText(HOST_DecimalDegrees)},
            {AF_Sexagesimal, HostText(HOST_DegreesMinutesSeconds)}},
           unit == degrees       ? AF_Degrees
           : unit == sexagesimal ? AF_Sexagesimal
                                 : AF_Gon}};
}
void ImporterC::SetChoice(int, int entry) { m_angleFormat = entry; }

StringC ImporterC::GetText(int what, int a, int b) const {
  switch (what) {
    case TXT_Title:
      return Text(T_PLS_IMPORT_DESIGN_PILES);
    case TXT_Progress:
      return Text(I_PLS_IMPORTING_DATA);
    case TXT_AskCancel:
      return Text(M_PLS_IMPORT_CANCEL_CONFIRMATION);
    case TXT_ChooseFile:
      return Text(M_PLS_IMPORT_NO_FILE_SELECTED);
    case TXT_Device:
      return HostText(HOST_FromDevice);
    case TXT_Format:
      return HostText(HOST_Format);
    case ABLEx::IMPORT_Done: {
      return Text(M_PLS_IMPORT_DATA_COMPLETE, StringC(std::to_wstring(a)), StringC(std::to_wstring(b)));
    }
    case ABLEx::IMPORT_NoFile:
      return Text(M_PLS_IMPORT_FILE_ERROR);
    case ABLEx::IMPORT_EmptyFile:
      return Text(M_PLS_IMPORT_FILE_EMPTY);
    case ABLEx::IMPORT_NoSpace:
      return Text(M_PLS_IMPORT_NOT_ENOUGH_SPACE);
    case ABLEx::IMPORT_Cancelled:
      return Text(M_PLS_IMPORT_CANCELED);
    default:
      return Text(M_PLS_IMPORT_NOT_VALID);
  }
}

bool ImporterC::Read(const RecordT& line, int format, int angleFormat, DesignPileC& pile) {
  DesignPileC read;
  read.Name = line.GetText(0);
  std::array<double, 3> bottom;
  if (!ReadLengths(line, FIRST_LENGTH, bottom)) return false;
  std::tie(read.X, read.Y, read.Z) = std::tie(bottom[0], bottom[1], bottom[2]);
  constexpr int behind = FIRST_LENGTH + 3;
  if (format == FMT_Directions) {
    if (line.GetCount() > behind + 3 || line.GetAngle(behind, angleFormat, read.Direction) != RecordT::FT_Ok ||
        line.GetAngle(behind + 1, angleFormat, read.ZenithAngle) != RecordT::FT_Ok ||
        !IsOptional(line.GetLength(behind + 2, read.Length)))
      return false;
  } else {
    std::array<double, 3> top;
    if (line.GetCount() > behind + 4 || !ReadLengths(line, behind, top)) return false;
    const double east = top[0] - read.X, north = top[1] - read.Y, up = top[2] - read.Z, plan = std::hypot(east, north);
    read.Length = std::hypot(plan, up);
    if (read.Length == 0) return false;  // the points are one
    read.ZenithAngle = std::atan2(plan, up);
    read.Direction = plan > 0 ? std::fmod(std::atan2(east, north) + 2 * std::numbers::pi, 2 * std::numbers::pi) : 0;
    if (!IsOptional(line.GetAngle(behind + 3, angleFormat, read.Direction))) return false;
  }
  if (read.Length < 0 || read.Length > LONGEST_PILE || !(std::abs(read.ZenithAngle) <= FARTHEST_LEAN + ROUNDING))
    return false;
  pile = read;
  return true;
}

bool ImporterC::Fits(const RecordT& line, int format) const {
  DesignPileC pile;
  return Read(line, format, AF_Gon, pile) || Read(line, format, AF_Sexagesimal, pile);
}

bool ImporterC::Take(const RecordT& line, int format, ODM::DbDatabaseC& job) {
  DesignPileC pile;
  if (!Read(line, format, m_angleFormat, pile) || !ClaimId(pile.Name)) return false;
  ABL::MakeRoom(job, SDI::PositionC::InGrid(pile.Y, pile.X), pile.Name);
  DatabaseHelperC::StoreDesignPile(pile, m_model.GetDesignApplication(), job);
  return true;
}

std::unique_ptr<GUI::ControllerC> MakeImportController(ABLEx::PointCatalogueI& catalogue, ModelC& model) {
  const bool hasDataJob = ABL::AppSystemInfoC::Instance()->IsJobUsed(ABL::AppSystemInfoC::JM_DataJob);
  return std::make_unique<ABLEx::PointImportControllerC>(catalogue, std::make_unique<ImporterC>(model), KEY_Import,
                                                         hasDataJob ? ABL::LINE_DATA_JOB : ABL::LINE_MEASURING_JOB);
}
}
