// The crypto library's objects, freed at the end of their scope.
#pragma once
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <memory>

struct CryptoFree {
    void operator()(EVP_CIPHER_CTX* pContext) const { EVP_CIPHER_CTX_free(pContext); }
};
using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, CryptoFree>;
