#pragma once
#include "TBU_Model.h"
#include "protocol/TBU_Driver.h"

namespace TBU {
// Makes the satellite receiver an instrument of Tabuloplan.
class DriverGpsC : public DriverCommonC {
 public:
  explicit DriverGpsC(DeskLinkModelC&);
  void Listen() { Open(Net::TransportT::TcpServer, m_model.GetConfig().GpsPort); }
  void StopListening() { Close(); }
  void SetServed(bool served) { m_isServed = served; }
  bool IsServed() const { return m_isServed; }

  enum KindT { PK_Position, PK_Occupying, PK_Result };
  void SendProperties();  // of the receiver
  // Nothing while the receiver has no position.
  void SendPosition(const SDI::GPSMeasDataC&, const SDI::PositionC&, KindT);

 protected:
  void HandleLine(const std::string&) override;
  void OnLink(bool isConnected) override;

 private:
  void Request(int event);
  void OnPointInfo(const std::string&);
  DeskLinkModelC& m_model;
  bool m_isServed = false;
};
}
