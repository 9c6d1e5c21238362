const SECRET_KEY = /token|key|secret|passw|auth|sig|credential/i;

/** An address as it may be shown, logged and published: without a name, a password and tokens. */
export function withoutSecrets(address: string): string {
  const [, beforeQuery, query = '', fragment = ''] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(address)!;
  const shownQuery = query.replace(/([?&])([^=&]*)=[^&]*/g, (pair, separator, key) =>
    SECRET_KEY.test(key) ? `${separator}${key}=x` : pair
  );
  return beforeQuery.replace(/^([a-z][a-z\d+.-]*:\/\/)[^/]*@/i, '$1') + shownQuery + fragment;
}
