/*
 * Turns copied blocks into text and back. `writeBlocks` sets an XML comment in front of the
 * blocks, which carries the extension record as Base64 of JSON when there is one. `readBlocks`
 * takes only text that begins with such a comment, and gets the record from it or, if it has none,
 * works it out from the blocks with `neededExtensions`.
 */
import {base64ToUint8Array, uint8ArrayToBase64} from '../../../common/base64';
import type {ScratchBlocks} from '../../../platform/block-editor';
import {getExtensionIdForOpcode} from '../../../serialization/sb3/extension-id';

/** The extensions that copied blocks need; `urls` has the addresses of those that are not built in. */
export interface ExtensionRecord {
  v: 1;
  ids: string[];
  urls: Record<string, string>;
}
export interface CopiedBlocks {
  element: Element;
  extensions: ExtensionRecord | null;
}

const MARK = 'ovelt-extensions-base64:';

/** Copied blocks as text that other windows of the editor understand, without the place where they stood. */
export function writeBlocks({element, extensions}: CopiedBlocks, {copyXml, domToText}: ScratchBlocks['Xml']): string {
  const copy = copyXml(element);
  // `querySelectorAll` leaves out the element it is called on, so the copy itself is put first.
  for (const each of [copy, ...copy.querySelectorAll('*')]) {
    if (!/^(block|comment)$/i.test(each.tagName)) continue;
    each.removeAttribute('x');
    each.removeAttribute('y');
  }
  // Base64 has no hyphens, so an address with `--` in it cannot end the comment early.
  const record = extensions && uint8ArrayToBase64(new TextEncoder().encode(JSON.stringify(extensions)));
  return `<!--${record ? MARK + record : 'ovelt'}-->${domToText(copy)}`;
}

/** Null when the text holds no blocks. */
export function readBlocks(text: string, parse: (text: string) => Element): CopiedBlocks | null {
  if (!text.trimStart().startsWith('<!--ovelt')) return null;
  try {
    const root = parse(`<xml>${text}</xml>`);
    const element = root.firstElementChild;
    if (!element) return null;
    const mark = [...root.childNodes].findLast(node => node instanceof Comment && node.data.includes(MARK));
    // A mark that cannot be decoded gives null here; the blocks are searched only when there is no
    // mark.
    return {element, extensions: mark ? readRecord(mark.nodeValue!.split(MARK)[1]) : neededExtensions(element)};
  } catch {
    return null;
  }
}

function readRecord(text: string): ExtensionRecord | null {
  try {
    const {ids, urls} = JSON.parse(new TextDecoder().decode(base64ToUint8Array(text.trim())));
    return {v: 1, ids: ids.filter(Boolean).map(String), urls: {...urls}};
  } catch {
    return null;
  }
}

export function neededExtensions(
  element: Element,
  urls: Record<string, string> = {},
  isKnown = (_id: string) => true
): ExtensionRecord | null {
  const ids = new Set<string>();
  const waiting = [element];
  while (waiting.length) {
    const each = waiting.pop()!;
    waiting.push(...each.children);
    // Shadow blocks count too, since they sit in inputs and can come from an extension of their
    // own.
    const id = /^(block|shadow)$/i.test(each.tagName) && getExtensionIdForOpcode(each.getAttribute('type') ?? '');
    if (id && isKnown(id)) ids.add(id);
  }
  const own = Object.entries(urls).filter(([id]) => ids.has(id));
  return ids.size ? {v: 1, ids: [...ids], urls: Object.fromEntries(own)} : null;
}
