// The crypto library's objects, freed at the end of their scope.
#pragma once
#include <openssl/bio.h>
#include <openssl/buffer.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <memory>
#include <string_view>

struct CryptoFree {
    void operator()(BIO* pChain) const { BIO_free_all(pChain); }
    void operator()(EVP_CIPHER_CTX* pContext) const { EVP_CIPHER_CTX_free(pContext); }
};
using CryptoStream = std::unique_ptr<BIO, CryptoFree>;   // with everything pushed onto it
using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, CryptoFree>;

// What was written into a chain that ends in memory; good as long as the chain.
inline std::string_view GetStreamContent(BIO* pChain) {
    BUF_MEM* pMemory = nullptr;
    BIO_get_mem_ptr(pChain, &pMemory);
    return pMemory ? std::string_view(pMemory->data, pMemory->length) : std::string_view();
}
