#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Errors.h"
#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What each answer of a game server says about itself. This game has no server; code that talks to one reads
/// its JSON with `Json::Parse<NetworkManagerAPIBaseOnly>`:
///
///     {"base": {"timestamp": 1767225600, "error_code": 500001, "error_message": "Back at nine"}}
struct NetworkManagerBaseObject {
    struct Client {
        static const Type<Client> type;
        bool IsNewVersion = false;
        /// Where the player gets it.
        std::string URL;
    };
    static const Type<NetworkManagerBaseObject> type;

    std::uint32_t Timestamp = 0;
    std::int32_t ErrorCode = 0;
    std::string ErrorMessage;
    std::int64_t MasterVersion = 0;
    Client ClientVersion;
};

/// An answer without anything else.
struct NetworkManagerAPIBaseOnly {
    static const Type<NetworkManagerAPIBaseOnly> type;
    NetworkManagerBaseObject Base;
};

/// A request to a game server has failed.
struct NetworkErrorException final : Error {
    /// Codes of servers are in blocks of 100,000 for each of these.
    enum class ErrorType {
        RequestParameterError = 1,
        ExpiredAccessToken,
        DBError,
        ServerError,
        Maintenance,
        Ban,
        ForceUpdate,
        NotFoundUser
    };
    enum class ClientErrorCodeKind { None, JsonParsingError, JsonDeserializingError, ClientError };

    /// No answer has come but a status of HTTP, or not even that: 0.
    explicit NetworkErrorException(int status);
    /// The server has refused.
    explicit NetworkErrorException(NetworkManagerBaseObject base, std::string json = {});
    /// The answer is of no use.
    NetworkErrorException(ClientErrorCodeKind kind, std::string message);

    ErrorType GetErrorType() const { return ErrorType(ServerErrorCode / 100000); }
    bool IsRequestParameterError() const { return GetErrorType() == ErrorType::RequestParameterError; }
    bool IsExpiredAccessToken() const { return GetErrorType() == ErrorType::ExpiredAccessToken; }
    bool IsDBError() const { return GetErrorType() == ErrorType::DBError; }
    /// Also when no answer has come.
    bool IsServerError() const { return GetErrorType() == ErrorType::ServerError || ServerErrorCode == -1; }
    bool IsMaintenance() const { return GetErrorType() == ErrorType::Maintenance; }
    bool IsBan() const { return GetErrorType() == ErrorType::Ban; }
    bool IsForceUpdate() const { return GetErrorType() == ErrorType::ForceUpdate; }
    bool IsNotFoundUser() const { return GetErrorType() == ErrorType::NotFoundUser; }

    /// -1 when no answer has come.
    int ServerErrorCode = 0;
    std::string ServerErrorMessage;
    std::string JsonData;
    ClientErrorCodeKind ClientErrorCode = ClientErrorCodeKind::None;
    std::string ClientErrorMessage;
    int ResponseCode = 0;
    NetworkManagerBaseObject Base;
};

}  // namespace Zelk
