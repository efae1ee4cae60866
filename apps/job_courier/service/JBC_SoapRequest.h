#pragma once
#include "model/JBC_Task.h"

namespace JBC {
struct ServiceContractS;

// What goes to the task service: one operation with its values, files and points.
struct SoapRequest {
  struct FileS {
    std::string name;  // as the office sees it
    std::filesystem::path path;
  };
  std::string operation;
  std::vector<std::pair<std::string, std::string>> parameters;  // in their order, UTF-8
  std::vector<FileS> attachments;
  std::string coordinates;  // FormatCoordinates; empty: none are sent

  void HideSecrets();  // for copies that stay
  // The short form, for operations that send neither files nor points.
  std::string FormatShort(const ServiceContractS&) const;
  // False: a file cannot be read whole, failed names it; or out is full, and failed is empty.
  bool WriteEnvelope(std::ostream& out, const ServiceContractS&, std::string& failed) const;
};

std::string FormatCoordinates(const std::vector<TaskPoint>&);  // where they were staked out
std::string EncodeBase64(std::string_view);
}
