#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
// A serial line as settings keep it.
struct RS232 {
  enum BaudrateT {
    eBaudrate1200 = 1,
    eBaudrate2400,
    eBaudrate4800,
    eBaudrate9600,
    eBaudrate19200,
    eBaudrate38400,
    eBaudrate56000,
    eBaudrate57600,
    eBaudrate115200,
    eBaudrate230400,
    eBaudrate921600
  };

  enum ParityT { eParityNone = 0, eParityEven = 1, eParityOdd = 2 };

  enum DataBitsT { eDataBits6 = 6, eDataBits7 = 7, eDataBits8 = 8 };

  enum StopBitT { eStopbit1 = 0, eStopbit2 = 1 };

  enum FlowControlT { eFlowHardware = 0, eFlowNone = 1 };

  struct PortSettings {
    BaudrateT baudrate = eBaudrate115200;
    ParityT parity = eParityNone;
    DataBitsT dataBits = eDataBits8;
    StopBitT stopBit = eStopbit1;
    FlowControlT flowControl = eFlowNone;
  };
};

// 3, "COM3" and what the system says of it. Id 0: no port.
struct SerialPortEntry {
  int id = 0;
  StringC name, description;
  StringC GetText() const;  // both, for lists
};

std::vector<SerialPortEntry> EnumerateSerialPorts();  // those that are there now, by number
}
