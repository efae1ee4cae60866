#pragma once
#include "CloudSettings.h"
#include "base/Cloud.h"

namespace Cloud {
// Writes a mail with its attachments as a file. False: an attachment or the file fails, or an address is none.
bool WriteMail(const std::filesystem::path&, const std::string& account, const S2MRequest&);

// Hands such a file to a server. The step is told the bytes sent about once a second; false from it ends the transfer.
S2MSessionStatus::Value SendMail(const std::filesystem::path&, const SettingsT&,
                                 const std::vector<std::string>& recipients,
                                 const std::function<bool(std::uint64_t)>& step);
}
