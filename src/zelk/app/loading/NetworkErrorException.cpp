/*
 * Ties the fields of a server's answer to their JSON names, and builds the exception for three
 * kinds of failure. Each constructor fills the fields of its own kind and leaves the others at
 * their defaults.
 */
#include "zelk/app/loading/NetworkErrorException.h"

namespace Zelk {

const Type<NetworkManagerBaseObject::Client> NetworkManagerBaseObject::Client::type{
    "Zelk::NetworkManagerBaseObject.Client",
    {{"is_new_version", &Client::IsNewVersion}, {"url", &Client::URL}}};
const Type<NetworkManagerBaseObject> NetworkManagerBaseObject::type{
    "Zelk::NetworkManagerBaseObject",
    {{"timestamp", &NetworkManagerBaseObject::Timestamp},
     {"error_code", &NetworkManagerBaseObject::ErrorCode},
     {"error_message", &NetworkManagerBaseObject::ErrorMessage},
     {"master_version", &NetworkManagerBaseObject::MasterVersion},
     {"client_version", &NetworkManagerBaseObject::ClientVersion}}};
const Type<NetworkManagerAPIBaseOnly> NetworkManagerAPIBaseOnly::type{
    "Zelk::NetworkManagerAPIBaseOnly", {{"base", &NetworkManagerAPIBaseOnly::Base}}};

// The code -1 divided by 100000 gives 0, which is no ErrorType, so IsServerError tests for -1
// itself.
NetworkErrorException::NetworkErrorException(int status)
    : Error("The server gives no answer, but the status " + std::to_string(status)),
      ServerErrorCode(-1),
      ResponseCode(status) {}

// Base is declared last and so is moved last, after its code and message were read. Code 500001
// gives type 5, Maintenance.
NetworkErrorException::NetworkErrorException(NetworkManagerBaseObject base, std::string json)
    : Error("The server says " + std::to_string(base.ErrorCode) + " " + base.ErrorMessage),
      ServerErrorCode(base.ErrorCode),
      ServerErrorMessage(base.ErrorMessage),
      JsonData(std::move(json)),
      Base(std::move(base)) {}

// ServerErrorCode stays 0, so every Is... question answers false.
NetworkErrorException::NetworkErrorException(ClientErrorCodeKind kind, std::string message)
    : Error(message), ClientErrorCode(kind), ClientErrorMessage(std::move(message)) {}

}  // namespace Zelk
