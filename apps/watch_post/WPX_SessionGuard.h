#pragma once
#include "brannlib/run/UTLEx_SessionRecord.h"

namespace WPX {
enum AppStateT {
  AS_Unknown = 0,
  AS_MainMenu,
  AS_Remote,
  AS_Farwatch,
  AS_RemoteResection,
  AS_MonitoringConfig,
  AS_MonitoringSurvey,
  AS_ResectionConfig,
  AS_ResectionSurvey
};

constexpr bool IsRemote(int appState) { return appState >= AS_Remote && appState <= AS_RemoteResection; }

struct SessionState {
  int AppState = AS_Unknown, TransactionId = 0;
  StringC ActiveSetName = {};
  int MeasuringState = 0;   // MeasurementEngineI::StateT
  StringC BackupPath = {};  // what the peer has not acknowledged, from the position on
  int64_t BackupPosition = 0;
  uint32_t LastCycleBefore = 0;  // id of the application with which an earlier run has ended; 0: there is none

  bool operator==(const SessionState&) const = default;
};

// What a start after a cut needs to know.
class SessionGuard {
 public:
  SessionGuard();
  bool Begin();  // at the start of the app. True: the last run was cut off while it measured
  bool Ask();    // goes on unless somebody says no within 10 s
  void RestoreDone();
  bool IsRestoring() const;
  const SessionState& Get() const { return m_state; }
  // Kept at once and as a whole, when it differs.
  bool Change(const std::function<void(SessionState&)>&);
  bool End();  // the app ends, and nothing is to be offered

 private:
  SessionState m_state;
  UTLEx::SessionRecordC m_record;
};
}
