#pragma once
// What a player signs in with. A server keeps only hashes, and each server gets a secret of its own.
//
// Once all servers got the same one, so it must not be sent any more. A player who had an account then brings a proof that he
// still knows it: the server finds the account by it, but can neither learn the secret nor use the proof on another server.
#include <string>
#include <string_view>

std::string HashOfSecret(std::string_view secret);

std::string ProveFormerSecret(std::string_view hashOfFormer, std::string_view newSecret, std::string_view server);
