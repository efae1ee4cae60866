#pragma once
#include "base/StringC.h"

namespace Cloud {
// The host's own system archive, key 2: four texts in this order.
struct SettingsT {
  StringC server;    // "smtps://mail.example.org"; empty: mails become files in the outbox
  StringC account;   // address that mails come from; empty: no mail account
  StringC drive;     // "https://..." (WebDAV) or "file:///..."; empty: no drive
  StringC password;  // of the mail account, by BSS::SecretC; empty: the server wants none
  static SettingsT Read();
};
}
