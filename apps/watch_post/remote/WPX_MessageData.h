#pragma once
#include "brannlib/run/GUIEx_MessageAutocloser.h"
#include "remote/WPX_Message.h"
#include "remote/WPX_RunReporter.h"

// The values of each message. Names lose "," and "*", which end a value on the line; the job keeps them.
namespace WPX {
// What a peer defines; its prisms follow one by one.
template <class SetT>
struct SetDefinition {
  std::shared_ptr<SetT> Set;  // null: a value cannot be read, or one is missing
  int Count = 0;              // of its prisms
};
SetDefinition<MonitoringSet> UnpackMonitoringSet(const Message::FieldsT&);
SetDefinition<ResectionSet> UnpackResectionSet(const Message::FieldsT&);
// With the reflector's name as the peer writes it. Null as above.
PositionPtr UnpackPosition(const Message::FieldsT&, StringC& reflector);
bool ToInteger(const std::string& field, int& value);

std::string PackMonitoringSet(const MonitoringSet&);
std::string PackResectionSet(const ResectionSet&);
int GetSetupInterval(const ResectionSet&);  // seconds; 0: only when it is asked for
std::string PackMeasuringState(const StringC& setName, int engineState, int kind);
std::string PackMeasureResult(const PositionMeasReport&);
std::string PackResectionResult(const ResectionReport&);
std::string PackResectionResidual(const ResidualReport&);
std::string PackModalDialog(const GUIEx::MessageAutocloser::MessageData&);
std::string PackModalDialogClosed(const GUIEx::MessageAutocloser::MessageData&);
std::string PackReflectorNames();
std::string MakeTimeStamp();  // "260131093000", local time
}
