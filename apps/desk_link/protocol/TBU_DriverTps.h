#pragma once
#include "TBU_Model.h"
#include "protocol/TBU_Driver.h"

namespace TBU {
// Makes the total station an instrument of Tabuloplan. What needs it goes to the survey screen as an event.
class DriverTpsC : public DriverCommonC {
 public:
  explicit DriverTpsC(DeskLinkModelC&);
  void Listen() { Open(Net::TransportT::TcpServer, m_model.GetConfig().TpsPort); }
  void StopListening() { Close(); }
  // While a screen does what is asked for; else requests get their error.
  void SetServed(bool served) { m_isServed = served; }
  bool IsServed() const { return m_isServed; }

  // ---- What the screen answers

  void SendMeasurementValues(const TPI::MeasDataC&, int event);
  void SendMeasurementTpsError(int error);  // TPI::MeasErrorT
  void SendFailure(int event);              // the error that belongs to the request
  void SendState();                         // what the total station does now
  void SendReflectorType(int type);         // the user has taken another one
  // Copies the picture to where Tabuloplan wants it, and says where, or that it could not.
  void SendPicture(const StringC& file, int event);
  void StartTracking() { HandleLine("TRACKING=YES"); }  // as if Tabuloplan had asked
  void StopTracking() { HandleLine("TRACKING=NO"); }

 protected:
  void HandleLine(const std::string&) override;
  void OnLink(bool isConnected) override;

 private:
  void Request(int event, bool toFront = false);
  void OnProperties();
  bool Activate(const TPI::MeasConfigC&);
  void OnReflector(bool withReflector);
  void OnReflectorType(const std::string& name);
  void OnPicture(const std::string& value);
  void OnAction(const std::string& action);
  void OnPosition(const std::string& value);
  DeskLinkModelC& m_model;
  bool m_isServed = false;
  bool m_isChoosing = false;  // Tabuloplan itself chooses a reflector
};

// Hz is that of the bare circle.
StringC FormatMeasurement(const TPI::MeasDataC&, int event, double orientation, bool isReflectorChosen);
}
