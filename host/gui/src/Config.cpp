/*
 * Keeps the unit and format settings in memory and in a system archive. The first Get or Set loads
 * them; a Set that changes something takes effect at once, marks all widgets as changed, tells the
 * observers and posts one write to the UI queue. UnitsTrialC shows other units for as long as it
 * lives. Meanwhile s_users holds the user's own units, and the posted write puts those in place of
 * the ones on trial.
 */
#include "gui/Config.h"

#include "base/Archive.h"
#include "base/HostTexts.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "gui/Ctrl.h"
#include "gui/Message.h"
#include "gui/UnitsTrial.h"

namespace GUI {
namespace {
struct RangeT {
  int start, min, max;
};
// One row for each FieldT, in its order, since Load and Set index by field. With the second row
// {3, 0, 8}, a stored 9 is out of range and loads as 3.
constexpr RangeT RANGES[] = {{0, 0, 21}, {3, 0, 8}, {0, 0, 64}, {0, 0, 4}, {4, 0, 8}, {0, 0, 4}, {0, 0, 2},
                             {0, 0, 1},  {0, 0, 1}, {0, 0, 1},  {0, 0, 2}, {0, 0, 1}, {0, 0, 1}};
// Values are stored by position, without names. An archive with another version is ignored as a
// whole and every field gets its start value.
constexpr unsigned VERSION = 1;

struct RedrawC : WidgetC {
  using WidgetC::TouchAll;
};

// What the archive is known to hold; Store compares with it to avoid needless writes.
std::vector<int> s_stored;
bool s_storing = false;
std::optional<UnitsTrialC::UnitsS> s_users;  // while others are on trial

void Store(std::span<const int> values) {
  s_storing = false;
  // A setting changed from 2 to 3 and back within one turn ends here without a write.
  if (std::ranges::equal(values, s_stored)) return;
  CPI::SystemArchiveC archive(0, 1);
  bool written = archive.SetVersionNumber(VERSION);
  for (const int value : values) written = written && archive.Write(value);
  // After a failed write s_stored stays as it was, so the next Store tries again.
  if (written && archive.Store())
    s_stored.assign(values.begin(), values.end());
  else
    ShowInfo(GetHostMessage(MESSAGE_SettingsNotStored, 0));
}
}

ConfigC* ConfigC::Instance() {
  static auto* config = new ConfigC;  // controls of apps may outlive every static object
  [[maybe_unused]] static const bool fresh = (BSS::TestHostC::AtReset([] {
                                                // Clearing m_loaded is enough: the next Get or Set
                                                // reads the archive anew and refills every field.
                                                config->m_loaded = s_storing = false;
                                                s_users.reset();
                                              }),
                                              true);
  return config;
}

void ConfigC::Load() const {
  if (std::exchange(m_loaded, true)) return;
  CPI::SystemArchiveC archive(0, 1);
  unsigned long version = 0;
  const bool stored = archive.Open() && archive.GetVersionNumber(&version) && version == VERSION;
  for (int i = 0; i < FieldCount; ++i) {
    int value = 0;
    // Each field is checked by itself, so one bad value falls back to its start and the later ones
    // are still read from their own places.
    const bool valid = stored && archive.Read(value) && value >= RANGES[i].min && value <= RANGES[i].max;
    m_values[i] = valid ? value : RANGES[i].start;
  }
  s_stored.assign(m_values.begin(), m_values.end());
}

int ConfigC::Get(FieldT field) const {
  Load();
  return m_values[field];
}

// Some apps switch a format around a single text, many times a second: only what is left at the end of the turn goes to
// disk.
void ConfigC::Set(FieldT field, int value) {
  Load();
  if (!QTN_ASSERT(value >= RANGES[field].min && value <= RANGES[field].max) || m_values[field] == value) return;
  m_values[field] = value;
  const auto store = [this] {
    // Copied when the write runs, not when it is posted, so it includes every Set made in between.
    auto values = m_values;
    // A trial that changes nothing else thus yields the stored values again, and Store writes
    // nothing.
    if (s_users) {
      values[DistanceUnit] = s_users->distance;
      values[DistanceDecimals] = s_users->distanceDecimals;
      values[AngleUnit] = s_users->angle;
      values[AngleDecimals] = s_users->angleDecimals;
    }
    Store(values);
  };
  // Only the first change posts; later ones find the flag set and rely on the write already
  // waiting.
  if (!std::exchange(s_storing, true)) BSS::EventQueueC::Ui().Post(store);
  RedrawC::TouchAll();
  m_subject.Notify(116, 0);
}

int ConfigC::GetDistanceUnit() const { return Get(DistanceUnit); }
void ConfigC::SetDistanceUnit(int v) { Set(DistanceUnit, v); }
int ConfigC::GetDecimalPlacesDistance() const { return Get(DistanceDecimals); }
void ConfigC::SetDecimalPlacesDistance(int v) { Set(DistanceDecimals, v); }
int ConfigC::GetInchFraction() const { return Get(InchFraction); }
void ConfigC::SetInchFraction(int v) { Set(InchFraction, v); }
int ConfigC::GetAngleUnit() const { return Get(AngleUnit); }
void ConfigC::SetAngleUnit(int v) { Set(AngleUnit, v); }
int ConfigC::GetDecimalPlacesAngle() const { return Get(AngleDecimals); }
void ConfigC::SetDecimalPlacesAngle(int v) { Set(AngleDecimals, v); }
int ConfigC::GetDirectionFormat() const { return Get(DirectionFormat); }
void ConfigC::SetDirectionFormat(int v) { Set(DirectionFormat, v); }
int ConfigC::GetVerticalFormat() const { return Get(VerticalFormat); }
void ConfigC::SetVerticalFormat(int v) { Set(VerticalFormat, v); }
int ConfigC::GetCoordinateOrder() const { return Get(CoordinateOrder); }
void ConfigC::SetCoordinateOrder(int v) { Set(CoordinateOrder, v); }
bool ConfigC::GetFlipEasting() const { return Get(FlipEasting) != 0; }
void ConfigC::SetFlipEasting(bool v) { Set(FlipEasting, v); }
bool ConfigC::GetFlipNorthing() const { return Get(FlipNorthing) != 0; }
int ConfigC::GetDateFormat() const { return Get(DateFormat); }
void ConfigC::SetDateFormat(int v) { Set(DateFormat, v); }
int ConfigC::GetTimeFormat() const { return Get(TimeFormat); }
void ConfigC::SetTimeFormat(int v) { Set(TimeFormat, v); }
int ConfigC::GetTemperatureUnit() const { return Get(TemperatureUnit); }
void ConfigC::SetTemperatureUnit(int v) { Set(TemperatureUnit, v); }
OBS::SubjectC& ConfigC::GetSubject() { return m_subject; }

// ---- UnitsTrialC

namespace {
UnitsTrialC::UnitsS GetUnits() {
  const ConfigC& config = *ConfigC::Instance();
  return {config.GetDistanceUnit(), config.GetDecimalPlacesDistance(), config.GetAngleUnit(),
          config.GetDecimalPlacesAngle()};
}
void Show(const UnitsTrialC::UnitsS& units) {
  ConfigC& config = *ConfigC::Instance();
  config.SetDistanceUnit(units.distance);
  config.SetDecimalPlacesDistance(units.distanceDecimals);
  config.SetAngleUnit(units.angle);
  config.SetDecimalPlacesAngle(units.angleDecimals);
}
}

UnitsTrialC::UnitsTrialC(const UnitsS& units) : m_users(GetUnits()), m_shown(units) {
  // Must stand before Show, whose setters post a write that has to know the user's own units.
  s_users = m_users;
  Show(units);
}
UnitsTrialC::~UnitsTrialC() {
  const UnitsS now = GetUnits();
  // A unit changed during the trial is taken as the user's new choice. With distance 0 before, 2
  // on trial and 5 now, 5 stays; with 2 still showing, 0 returns.
  for (auto one : {&UnitsS::distance, &UnitsS::distanceDecimals, &UnitsS::angle, &UnitsS::angleDecimals})
    if (now.*one != m_shown.*one) m_users.*one = now.*one;
  Show(m_users);
  s_users.reset();
}
}
