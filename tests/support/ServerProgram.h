#pragma once
// The program `gameserver`, as a process of its own on a free port.
#include "server/Sql.h"
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <stdexcept>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

class ServerProgram
{
public:
    explicit ServerProgram(const std::filesystem::path& data)
    {
        const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "gameserver";
        const char* arguments[] = {program.c_str(), "--port", "0", "--data", data.c_str(), nullptr};
        int output[2];
        if (pipe2(output, O_CLOEXEC) != 0)
            throw std::runtime_error("Cannot make a pipe");
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, output[1], STDOUT_FILENO);
        if (posix_spawn(&m_process, program.c_str(), &files, nullptr, const_cast<char**>(arguments), environ) != 0)
            m_process = 0;
        posix_spawn_file_actions_destroy(&files);
        close(output[1]);
        std::FILE* said = fdopen(output[0], "r");
        const bool listens = std::fscanf(said, "Listening on port %d", &m_port) == 1;
        std::fclose(said);
        if (listens)
            return;
        Kill();
        throw std::runtime_error(program + " did not start");
    }
    ServerProgram(const ServerProgram&) = delete;
    ~ServerProgram() { Kill(); }

    int port() const { return m_port; }
    std::string address() const { return "http://127.0.0.1:" + std::to_string(m_port); }

    void Kill()                        // without a word, as a crash would
    {
        if (m_process == 0)
            return;
        kill(m_process, SIGKILL);
        waitpid(m_process, nullptr, 0);
        m_process = 0;
    }

    int AwaitEnd()                     // by itself; what it ended with
    {
        int status = 0;
        waitpid(std::exchange(m_process, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

private:
    pid_t m_process = 0;
    int m_port = 0;
};

// For another address, while nobody is served. A thief has heard all that the server says of itself, but not its secret.
inline void CopyServer(const std::filesystem::path& from, const std::filesystem::path& to, bool isThief)
{
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
    if (isThief)
        Sql(to / "server.db").Run("DELETE FROM settings WHERE name = 'secret'");
}
