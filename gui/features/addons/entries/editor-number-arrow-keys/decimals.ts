/** Longer numbers are nothing that one counts up. */
const LONGEST = 30;
const FIGURE = /^-?(\d+\.?\d*|\.\d+)$/;

/** Adds two written numbers exactly. Null when the first is no plain one. */
export function addDecimals(text: string, amount: string): string | null {
  if (text.length > LONGEST || !FIGURE.test(text) || text.endsWith('.')) return null;
  const places = Math.max(...[text, amount].map(one => one.split('.')[1]?.length ?? 0));
  const scaled = (one: string): bigint => {
    const [whole, rest = ''] = one.split('.');
    return BigInt(whole + rest.padEnd(places, '0'));
  };
  const sum = scaled(text) + scaled(amount);
  const digits = String(sum < 0n ? -sum : sum).padStart(places + 1, '0');
  const rest = digits.slice(digits.length - places).replace(/0+$/, '');
  return `${sum < 0n ? '-' : ''}${digits.slice(0, digits.length - places)}${places && rest ? `.${rest}` : ''}`;
}

/** An amount that the user has typed; null when nothing can be done with it. */
export function readAmount(typed: string): string | null {
  const value = Math.abs(Number(typed || 0));
  if (!(value === 0 || (value > 0.00000099 && value < 100000000))) return null;
  return value.toFixed(8).replace(/\.?0+$/, '');
}
