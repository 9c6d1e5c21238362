import {addresses} from '../desktop/brand';

/** Without a service nothing of accounts shows, and nothing is sent. */
export const hasAccounts = addresses.accountsHost !== '' && addresses.accountsLogin !== '';

/** Puts ids and names into a path, each as one part of it that leads nowhere else. */
export function path(texts: TemplateStringsArray, ...values: unknown[]): string {
  return String.raw(
    {raw: texts},
    ...values.map(value => {
      const part = encodeURIComponent(String(value ?? ''));
      if (/^\.{0,2}$/.test(part)) throw new Error(`Not a name in an address: "${part}"`);
      return part;
    })
  );
}
