/** The digest in lower-case hexadecimal digits. */
export async function sha256Hex(data: string | BufferSource): Promise<string> {
  const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
  const digest = await crypto.subtle.digest('SHA-256', bytes);
  // A byte below 16 gives one digit and needs the zero: 10 becomes `0a`, so 32 bytes make 64
  // digits.
  return [...new Uint8Array(digest)].map(byte => byte.toString(16).padStart(2, '0')).join('');
}
