#include "zelk/app/loading/NetworkErrorException.h"

#include <gtest/gtest.h>

#include "zelk/json_datamap/json/Json.h"

namespace Zelk {
namespace {

TEST(NetworkErrorExceptionTest, KnowsWhatTheServerMeans) {
    auto answer = Json::Parse<NetworkManagerAPIBaseOnly>(R"({"base": {
        "timestamp": 4294967295, "error_code": 599999, "error_message": "Back at nine",
        "master_version": 9007199254740993, "client_version": {"is_new_version": true, "url": "https://a.example"}}})");
    EXPECT_EQ(answer.Base.Timestamp, 4294967295u);
    EXPECT_EQ(answer.Base.MasterVersion, 9007199254740993);
    EXPECT_TRUE(answer.Base.ClientVersion.IsNewVersion);
    NetworkErrorException closed(answer.Base);
    EXPECT_TRUE(closed.IsMaintenance());
    EXPECT_EQ(closed.ServerErrorMessage, "Back at nine");

    using Kind = NetworkErrorException::ErrorType;
    for (auto [code, kind] : {std::pair{100000, Kind::RequestParameterError},
                              {299999, Kind::ExpiredAccessToken},
                              {600000, Kind::Ban},
                              {800001, Kind::NotFoundUser}})
        EXPECT_EQ(NetworkErrorException({.ErrorCode = code, .ErrorMessage = "", .ClientVersion = {}})
                      .GetErrorType(),
                  kind)
            << code;
    EXPECT_TRUE(NetworkErrorException(503).IsServerError());
    EXPECT_FALSE(NetworkErrorException({}, "No JSON").IsServerError());
}

}  // namespace
}  // namespace Zelk
