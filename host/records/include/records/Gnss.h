/*
 * Holds the GNSS side of a measured point as plain values, with a word of presence bits telling
 * which optional groups have been given. Inline setters store what they get, and the bits let a
 * reader tell "absent" from a real 0. Visit hands out the fields by reference in a fixed order, so
 * one visitor can read a record and another can fill it. The list of references varies in length,
 * so its count is visited before its entries. A small antenna value adds up its own height.
 */
#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace SDI {
// What a GNSS point carries beside its position; also the receiver's present epoch.
class GPSMeasDataC {
 public:
  struct DopsT {
    double hdop, gdop, pdop, vdop, tdop;
  };

  // Numbered 0 to 2, and m_satellites has three entries; a further system needs a larger array,
  // which also adds fields to Visit.
  enum SystemT { GPS, GLONASS, Galileo };

  struct RtkInfoT {
    int networkType /* 0 none, 1 VRS, 2 FKP, 4 "q-SUM", 5 MAC */, dataFormat /* 0..9 */, port, stationsUsed,
        positionsUsed;
    StringC ipAddress, mountPoint, gpuid;
    bool insideNetwork;
  };

  double GetTime() const { return m_time; }
  void SetTime(double v) { m_time = v; }

  // as in PositionC
  int GetSolutionType() const { return m_solutionType; }
  void SetSolutionType(int v) { m_solutionType = v; }

  double GetStartEpoch() const { return m_startEpoch; }
  void SetStartEpoch(double v) { m_startEpoch = v; }

  double GetObservationSpan() const { return m_observationSpan; }
  void SetObservationSpan(double v) { m_observationSpan = v; }

  int GetCorrectionKind() const { return m_correctionKind; }
  void SetCorrectionKind(int v) { m_correctionKind = v; }

  StringC GetCorrectionText() const { return m_correctionText; }
  void SetCorrectionText(const StringC& v) { m_correctionText = v; }

  // false when absent
  bool GetDOPs(DopsT&) const;
  void SetDOPs(const DopsT&);

  bool GetSatInfo(unsigned& available, unsigned& used) const;  // totals
  // Counts come in as bytes, at most 255 a system, so the totals of three systems can reach 765
  // and are given as unsigned.
  void SetSatInfo(SystemT, uint8_t available, uint8_t used);   // the totals are their sums

  bool GetSatInfo(SystemT, uint8_t& available, uint8_t& used) const;  // false when the system is absent

  bool GetAntennaHeight(double&) const;
  void SetAntennaHeight(double);

  // Gives 0 both for a count of 0 and for one never set; HasEpochCount tells them apart.
  unsigned GetEpochCount() const { return m_epochCount; }
  void SetEpochCount(unsigned v) {
    m_epochCount = v;
    m_has |= H_EpochCount;
  }

  bool HasEpochCount() const { return m_has & H_EpochCount; }

  // reference-station handles; apps use handle 0
  unsigned GetReferenceCount() const { return unsigned(m_references.size()); }
  // Cuts off at the limit without a message: 5000 leaves 1000 entries. Growing adds entries of id
  // 0 and record 0, shrinking drops those at the end.
  void SetReferenceCount(unsigned n) { m_references.resize(std::min(n, MAX_REFERENCES)); }

  bool GetReference(unsigned i, uint16_t& refId, uint32_t& recordId) const;
  void SetReference(unsigned i, uint16_t refId, uint32_t recordId);  // makes room for it

  // RTK data with network type 0 gives false here although GetRtkInfo isn't null.
  bool IsNetworkRtk() const { return (m_has & H_Rtk) && m_rtk.networkType != 0; }

  // null unless measured in RTK
  const RtkInfoT* GetRtkInfo() const { return m_has & H_Rtk ? &m_rtk : nullptr; }
  void SetRtkInfo(const RtkInfoT*);

  // Groups are visited even when their bit is missing, so the number of fields depends on the
  // references alone. "available" and "used" come three times under the same names; only their
  // order tells the systems apart.
  template <class V>
  void Visit(V& v) {
    v("gps_time", m_time);
    v("solution", m_solutionType);
    v("start_epoch", m_startEpoch);
    v("observation_span", m_observationSpan);
    v("correction_kind", m_correctionKind);
    v("correction_text", m_correctionText);
    v("has", m_has);
    v("hdop", m_dops.hdop);
    v("gdop", m_dops.gdop);
    v("pdop", m_dops.pdop);
    v("vdop", m_dops.vdop);
    v("tdop", m_dops.tdop);
    for (auto& s : m_satellites) {
      v("available", s.available);
      v("used", s.used);
    }
    v("antenna_height", m_antennaHeight);
    v("epoch_count", m_epochCount);
    // A local variable, because the visitor needs something it can write to.
    unsigned count = GetReferenceCount();
    v("references", count);
    // Must stand before the loop: a visitor that fills the record has just changed count, and the
    // entries have to exist to be filled. For one that only reads, the size stays as it is.
    SetReferenceCount(count);
    for (auto& r : m_references) {
      v("ref_id", r.id);
      v("ref_record", r.record);
    }
    v("network_type", m_rtk.networkType);
    v("data_format", m_rtk.dataFormat);
    v("port", m_rtk.port);
    v("stations_used", m_rtk.stationsUsed);
    v("positions_used", m_rtk.positionsUsed);
    v("ip_address", m_rtk.ipAddress);
    v("mount_point", m_rtk.mountPoint);
    v("gpuid", m_rtk.gpuid);
    v("inside_network", m_rtk.insideNetwork);
  }

 private:
  double m_time = 0, m_startEpoch = 0, m_observationSpan = 0;
  int m_solutionType = 0, m_correctionKind = 0;
  StringC m_correctionText;
  // Also bounds what a count coming in through Visit can allocate.
  static constexpr unsigned MAX_REFERENCES = 1000;

  // Bits of m_has: 12 means epoch count and RTK data are present. They go out through Visit as a
  // number, so new bits may be added but old ones not renumbered.
  enum { H_Dops = 1, H_AntennaHeight = 2, H_EpochCount = 4, H_Rtk = 8, H_FirstSystem = 16 };

  // Wider than the bytes of SetSatInfo; Describe writes fields with <<, which would print a
  // uint8_t as a character.
  struct CountT {
    unsigned available = 0, used = 0;
  };

  struct ReferenceT {
    unsigned id = 0;
    uint32_t record = 0;
  };

  unsigned m_has = 0, m_epochCount = 0;
  DopsT m_dops{};
  std::array<CountT, 3> m_satellites{};
  double m_antennaHeight = 0;
  std::vector<ReferenceT> m_references;
  RtkInfoT m_rtk{};
};

// An antenna on its pole. Its height above the mark is the reading and the offset of its type.
struct AntennaC {
  StringC name;
  float reading = 0, typeOffset = 0;

  // Widened first, so the sum is made in double: 1.5 and 0.25 give 1.75.
  double GetHeight() const { return double(reading) + typeOffset; }
};
}
