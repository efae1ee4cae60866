#include "base/Secret.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include "base/Assert.h"
#include "base/Cpi.h"

namespace BSS {
namespace {
constexpr std::size_t KEY = 32, NONCE = 12, TAG = 16;
constexpr const char* FORM = "1:";  // AES-256-GCM: nonce, cipher text and tag as hexadecimal digits
using KeyT = std::array<unsigned char, KEY>;
using ContextT = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

bool ReadKey(const std::filesystem::path& path, KeyT& key) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
  if (file < 0) return false;
  const bool ok = read(file, key.data(), key.size()) == static_cast<ssize_t>(key.size());
  close(file);
  return ok;
}

// The key of this device. Two programs that make it at the same time end up with the same one.
bool GetKey(KeyT& key) {
  StringC folder;
  if (!CPI::Sensor()->GetPath(CPI::deviceSystemMemory, CPI::ftRoot, folder)) return false;
  const std::filesystem::path path = folder.ToPath() / "secrets.key",
                              fresh = path.string() + "." + std::to_string(getpid());
  if (ReadKey(path, key)) return true;
  if (RAND_bytes(key.data(), static_cast<int>(key.size())) != 1) return false;
  unlink(fresh.c_str());
  const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  if (file < 0) return false;
  const bool written = write(file, key.data(), key.size()) == static_cast<ssize_t>(key.size()) && fsync(file) == 0;
  close(file);
  if (written && link(fresh.c_str(), path.c_str()) != 0 && !ReadKey(path, key))
    rename(fresh.c_str(), path.c_str());  // a damaged one
  unlink(fresh.c_str());
  return written && ReadKey(path, key);
}

std::string ToHex(const std::string& bytes) {
  constexpr const char* DIGITS = "0123456789abcdef";
  std::string hex;
  for (const unsigned char byte : bytes) (hex += DIGITS[byte >> 4]) += DIGITS[byte & 15];
  return hex;
}

std::optional<std::string> FromHex(std::string_view hex) {
  if (hex.size() % 2 != 0 || hex.find_first_not_of("0123456789abcdef") != hex.npos) return {};
  const auto digit = [](char c) { return c <= '9' ? c - '0' : c - 'a' + 10; };
  std::string bytes;
  for (std::size_t i = 0; i < hex.size(); i += 2) bytes += static_cast<char>(digit(hex[i]) * 16 + digit(hex[i + 1]));
  return bytes;
}
}

StringC SecretC::Protect(const StringC& clear) {
  if (clear.IsEmpty()) return {};
  std::string text = clear.ToUtf8(), nonce(NONCE, '\0'), cipher(text.size(), '\0'), tag(TAG, '\0');
  KeyT key;
  const ContextT context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  int size = 0;
  const bool ok =
      GetKey(key) && RAND_bytes(Bytes(nonce), NONCE) == 1 &&
      EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key.data(), Bytes(nonce)) == 1 &&
      EVP_EncryptUpdate(context.get(), Bytes(cipher), &size, Bytes(text), static_cast<int>(text.size())) == 1 &&
      EVP_EncryptFinal_ex(context.get(), Bytes(cipher) + size, &size) == 1 &&
      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, TAG, tag.data()) == 1;
  return QTN_ASSERT(ok) ? StringC(FORM + ToHex(nonce + cipher + tag)) : StringC();
}

bool SecretC::Reveal(const StringC& stored, StringC& clear) {
  clear.Empty();
  if (stored.IsEmpty()) return true;
  const std::string text = stored.ToAscii();
  auto bytes = text.starts_with(FORM) ? FromHex(std::string_view(text).substr(2)) : std::nullopt;
  KeyT key;
  if (!bytes || bytes->size() < NONCE + TAG || !GetKey(key)) return false;
  std::string tag = bytes->substr(bytes->size() - TAG), cipher = bytes->substr(NONCE, bytes->size() - NONCE - TAG),
              plain(cipher.size(), '\0');
  const ContextT context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  int size = 0;
  const bool ok =
      EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key.data(), Bytes(*bytes)) == 1 &&
      EVP_DecryptUpdate(context.get(), Bytes(plain), &size, Bytes(cipher), static_cast<int>(cipher.size())) == 1 &&
      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, TAG, tag.data()) == 1 &&
      EVP_DecryptFinal_ex(context.get(), Bytes(plain) + size, &size) == 1;
  if (ok) clear = StringC::FromUtf8(plain);
  return ok;
}

// ---- CodeHashC

namespace {
constexpr std::size_t SALT = 16, HASH = 32;
constexpr int ROUNDS = 200'000;

std::string Hash(const StringC& code, std::string salt) {
  const std::string text = code.ToUtf8();
  std::string hash(HASH, '\0');
  const bool ok = PKCS5_PBKDF2_HMAC(text.data(), static_cast<int>(text.size()), Bytes(salt),
                                    static_cast<int>(salt.size()), ROUNDS, EVP_sha256(), HASH, Bytes(hash)) == 1;
  return ok ? salt + hash : std::string();
}
}

StringC CodeHashC::Make(const StringC& code) {
  std::string salt(SALT, '\0');
  const std::string hash = RAND_bytes(Bytes(salt), SALT) == 1 ? Hash(code, salt) : std::string();
  return QTN_ASSERT(!hash.empty()) ? StringC(ToHex(hash)) : StringC();
}

bool CodeHashC::Fits(const StringC& code, const StringC& stored) {
  const auto hash = FromHex(stored.ToAscii());
  return hash && hash->size() == SALT + HASH && Hash(code, hash->substr(0, SALT)) == *hash;
}
}
