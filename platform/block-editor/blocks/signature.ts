/** The signature of a custom block as its mutation holds it. Attributes that are not known here stay as they are. */
export interface Signature {
  /** The block's text, with "%s" for a number or text and "%b" for a boolean. */
  code: string;
  ids: string[];
  names: string[];
  defaults: string[];
}

export type SignaturePart = {kind: 'label'; text: string} | {kind: 'argument'; type: 's' | 'n' | 'b'; index: number};

export function readSignature(mutation: Element): Signature {
  return {
    code: attribute(mutation, 'proccode') ?? '',
    ids: list(attribute(mutation, 'argumentids')),
    names: list(attribute(mutation, 'argumentnames')),
    defaults: list(attribute(mutation, 'argumentdefaults'))
  };
}

/** Attribute names of mutations compare without case. */
export function attribute(element: Element, name: string): string | null {
  const isName = (other: Attr): boolean => other.name.toLowerCase() === name.toLowerCase();
  return element.getAttribute(name) ?? [...element.attributes].find(isName)?.value ?? null;
}

function list(text: string | null): string[] {
  try {
    const values: unknown = JSON.parse(text || '[]');
    return Array.isArray(values) ? values.map(value => (typeof value === 'string' ? value : String(value ?? ''))) : [];
  } catch {
    return [];
  }
}

/** Cuts a procedure code at its placeholders. A backslash before a percent sign makes it plain text. */
export function partsOf(code: string): SignaturePart[] {
  const parts: SignaturePart[] = [];
  let index = 0;
  for (const piece of code.split(/((?<!\\)%[snb])/)) {
    if (/^%[snb]$/.test(piece)) parts.push({kind: 'argument', type: piece[1] as 's', index: index++});
    else if (piece.trim()) parts.push({kind: 'label', text: piece.trim().replaceAll('\\%', '%')});
  }
  return parts;
}

export function escapeLabel(text: string): string {
  return text.replaceAll('%', '\\%');
}

export function newMutation(attributes: Record<string, string>): Element {
  const element = document.createElementNS('https://developers.google.com/blockly/xml', 'mutation');
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return element;
}
