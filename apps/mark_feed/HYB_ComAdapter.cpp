#include "HYB_ComAdapter.h"

#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_TextRecord.h"
#include "job/Values.h"

namespace HYB {
namespace {
constexpr int EVENT_POINT_SELECTION = 502, LONGEST_TEXT = 19, ATTRIBUTES = 4;

unsigned FailureOf(unsigned command) {
  constexpr std::array<unsigned, 7> codes = {RC_Unknown, RC_DistNotStarted, RC_StopDistFailed,  RC_DistMandatory,
                                             RC_Unknown, RC_Unknown,        RC_SearchNotStarted};
  return codes.at(command);
}

// The peer counts the searches from 1; what is missing or unknown is the first one.
int SearchKind(const std::string& text) {
  int64_t kind = 0;
  return IO::ToInteger(text, kind) && kind >= 1 && kind <= 5 ? int(kind) - 1 : 0;
}

std::string Length(double metres) { return IO::ToDecimals(metres, 4); }
std::string Length(const ABL::DoubleValueC& value) { return value.Valid ? Length(value.Value) : ""; }
std::string Place(const SDI::PositionC& p) {
  const GMP::Point3DC place = GMP::ToPoint(p);
  return Length(place.GetX()) + "," + Length(place.GetY()) + "," + Length(place.GetZ());
}

std::string Attribute(const ODM::DbVariantC& value) {
  using ValueT = ODM::DbVariantC;
  if (value.GetValueType() == ValueT::VT_Real || value.GetValueType() == ValueT::VT_Float)
    return IO::ToDecimals(value.GetReal(), 4);
  StringC text;
  return QVB::ValueText(value, text) ? IO::ToField(text, LONGEST_TEXT) : "";
}

// Of the code that the point gets: a quick code, with the defaults of its attributes, else the chosen one.
std::string CodeFields(const ABL::SurveyModelC& survey) {
  const ODM::DbCodeDescriptorRefC quick = survey.GetQuickCode(), code = quick.IsValid() ? quick : survey.GetCode();
  std::vector<ODM::DbVariantC> values;
  if (quick.IsValid()) {
    for (const auto& attribute : quick->GetAttributeDescriptors().Select())
      values.push_back(attribute->GetDefaultValue());
  } else {
    for (uint32_t i = 0; i < ATTRIBUTES; ++i) values.push_back(survey.GetCodeAttributeValue(i));
  }
  values.resize(ATTRIBUTES);
  std::string fields = IO::ToField(code.IsValid() ? code->GetName() : survey.GetCodeText(), LONGEST_TEXT);
  for (const ODM::DbVariantC& value : values) fields += "," + Attribute(value);
  return fields;
}

std::string TimeFields() {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(BSS::ClockC::Instance().Now(), year, month, day, hour, minute, second);
  const auto two = [](int number) { return IO::ToDecimals(number, 0, 2); };
  const double whole = std::floor(second * 1000) / 1000;  // rounding up could make it a 60th second
  return IO::ToDecimals(year, 0, 4) + ":" + two(month) + ":" + two(day) + "," + two(hour) + ":" + two(minute) + ":" +
         IO::ToDecimals(whole, 3, 6);
}
}

ComAdapter::ComAdapter(StakeoutCommandsI& stakeout)
    : IO::ComAdapter({.ids = {1, 2, 3, 4, 5, 6}}), m_stakeout(stakeout) {}

void ComAdapter::ProcessMsg(const IO::ComMessagePtr& message) {
  const unsigned command = message->GetId();
  const auto run = [&] {
    switch (command) {
      case CMD_DistStart:
        return m_stakeout.CmdStartDistance();
      case CMD_DistStop:
        return m_stakeout.CmdStopDistance();
      case CMD_Store:
        return m_stakeout.CmdStore();
      case CMD_NextPoint:
        return m_stakeout.CmdNextPoint();
      case CMD_PrevPoint:
        return m_stakeout.CmdPrevPoint();
      default:
        return m_stakeout.CmdSearchReflector(SearchKind(message->GetData()));
    }
  };
  const bool isLater = command == CMD_DistStart || command == CMD_Store || command == CMD_ReflectorSearch;
  if (isLater) m_later = message;
  if (!m_stakeout.IsReady() || !run())
    message->Reply(FailureOf(command));
  else if (!isLater)
    message->Reply();
}

bool ComAdapter::Answer(CommandT command, unsigned code) {
  if (!m_later || m_later->GetId() != unsigned(command)) return false;
  return std::exchange(m_later, nullptr)->Reply(code);
}

bool ComAdapter::SendMeasurementEvent(STO::TPS::TpsStakeoutModelC& model, const SDI::PositionC& design,
                                      const SDI::PositionC& measured) {
  return SendEvent(IO::ToField(model.GetStakePtId(), LONGEST_TEXT) + "," + Place(measured) + "," + Place(design) + "," +
                   Length(model.GetDeltaEasting()) + "," + Length(model.GetDeltaNorthing()) + "," +
                   Length(model.GetDeltaHt()) + "," + CodeFields(*model.GetSurveyModel()) + "," + TimeFields());
}

bool ComAdapter::SendPointSelectionChangedEvent(const StringC& pointId) {
  return SendEvent(std::to_string(EVENT_POINT_SELECTION) + "," + IO::ToField(pointId, LONGEST_TEXT));
}
}
