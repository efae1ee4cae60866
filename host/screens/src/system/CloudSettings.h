#pragma once
#include "base/Archive.h"

namespace ABL::Screens {
// The texts by which mail and drive find their servers, in the order of the archive that the transports read.
enum CloudSettingT { CS_Server = 0, CS_Sender = 1, CS_Drive = 2, CS_Password = 3 /* of the sender, by SecretC */ };
constexpr unsigned CLOUD_ARCHIVE = 2;

inline StringC GetCloudSetting(CloudSettingT setting) {
  CPI::SystemArchiveC archive(0, CLOUD_ARCHIVE);
  StringC text;
  bool more = archive.Open();
  for (int i = 0; more && i <= setting; ++i) more = archive.Read(text);
  return more ? text : StringC();
}
inline bool StoreCloudSettings(const std::array<StringC, 4>& texts) {
  CPI::SystemArchiveC archive(0, CLOUD_ARCHIVE);
  archive.SetVersionNumber(1);
  for (const StringC& text : texts) archive.Write(text);
  return archive.Store();
}
}
