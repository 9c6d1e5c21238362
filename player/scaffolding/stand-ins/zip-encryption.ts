/** The archive library brings encryption, 15 KB of each packaged game. No project is encrypted. */
class Encryption extends TransformStream {}

export {
  Encryption as AESDecryptionStream,
  Encryption as AESEncryptionStream,
  Encryption as ZipCryptoDecryptionStream,
  Encryption as ZipCryptoEncryptionStream
};
export const setAESEngine = (): void => {};
