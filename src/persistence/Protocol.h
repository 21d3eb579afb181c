#pragma once
// The client of the game server. Without a server the game plays offline.
#include <functional>
#include <string>

struct WebAnswer;

class Protocol
{
public:
    virtual ~Protocol() = default;
    static Protocol& GetProtocol()
    {
        static Protocol offline;
        return current ? *current : offline;
    }
    static inline Protocol* current = nullptr;

    virtual bool IsInternetReachable() { return false; }
    virtual bool IsInitializing() { return false; }    // its first answer is still awaited
    virtual bool IsOnline() { return false; }          // the game server has answered in this run

    // The server's time stands in the answer's header "Date". Exactly one of the two is called, in a later frame.
    virtual void GetTime(std::function<void(const WebAnswer&)> onNext, std::function<void()> onError) {}

    // Where the lists of new content stand; known once it is online.
    std::string cdnMetaDatabasePath, cdnMetaCommonPath, cdnMetaStagesPath, cdnMetaImagesPath, cdnMetaLocalizationPath,
                cdnMetaCarCustomizationPath;
};
