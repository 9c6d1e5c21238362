// Every text of the pages is a message with an id at its call site. This collects them.
//   node tools/messages.mjs            says which Chinese texts are missing. Classical Chinese (lzh) has texts for the
//                                      editor's frame and the paint editor; what it lacks shows in English
//   node tools/messages.mjs FILE       also writes the English catalogue there
import {readdirSync, readFileSync, writeFileSync} from 'node:fs';
import {join, relative} from 'node:path';
import {parseAst} from 'vite';

const root = join(import.meta.dirname, '..');
const pages = ['ui', 'player', 'gui', 'paint', 'settings', 'addons-page'];

/** Message id to {text, file}, of all pages or of these folders. Fails where one id has two texts. */
export function collectMessages(folders = pages) {
  const messages = new Map();
  for (const file of folders.flatMap(folder => sources(join(root, folder)))) {
    const code = readFileSync(file, 'utf8');
    if (!/defaultMessage|labelId/.test(code)) continue;
    visit(parseAst(code, {lang: file.endsWith('x') ? 'tsx' : 'ts'}), members => {
      const id = members.labelId ?? members.id;
      const text = members.labelId ? members.label : members.defaultMessage;
      if (typeof id !== 'string' || typeof text !== 'string') return;
      const known = messages.get(id);
      const place = relative(root, file);
      if (known && known.text !== text) throw new Error(`${id} reads differently in ${known.file} and ${place}`);
      messages.set(id, {text, file: place});
    });
  }
  return messages;
}

/** Message id to text, from the folder of one language. */
export function translations(locale) {
  const texts = new Map();
  for (const file of sources(join(root, 'ui/locales', locale))) {
    visit(parseAst(readFileSync(file, 'utf8'), {lang: 'ts'}), members => {
      for (const [id, text] of Object.entries(members)) if (typeof text === 'string') texts.set(id, text);
    });
  }
  return texts;
}

/** Names of the values that a text expects. */
export const argumentsOf = text => [...new Set([...text.matchAll(/\{\s*(\w+)\s*[,}]/g)].map(match => match[1]))].sort();

function sources(folder) {
  try {
    return readdirSync(folder, {recursive: true, withFileTypes: true})
      .filter(entry => entry.isFile() && /(?<!\.(test|bench|d))\.tsx?$/.test(entry.name))
      .map(entry => join(entry.parentPath, entry.name));
  } catch {
    return [];
  }
}

/** Calls back with the members of every record and element that are written as texts. */
function visit(node, found) {
  if (Array.isArray(node)) {
    for (const child of node) visit(child, found);
  } else if (node && typeof node === 'object') {
    if (node.type === 'ObjectExpression') found(textsOf(node.properties, member => [nameOf(member.key), member.value]));
    if (node.type === 'JSXOpeningElement')
      found(textsOf(node.attributes, attribute => [attribute.name?.name, attribute.value]));
    for (const child of Object.values(node)) visit(child, found);
  }
}

const nameOf = key => key?.name ?? key?.value;
const textsOf = (members, split) =>
  Object.fromEntries(members.map(split).map(([name, value]) => [name, textOf(value)]));

function textOf(node) {
  switch (node?.type) {
    case 'Literal':
      return typeof node.value === 'string' ? node.value : undefined;
    case 'JSXExpressionContainer':
      return textOf(node.expression);
    case 'TemplateLiteral':
      return node.expressions.length === 0 ? node.quasis[0].value.cooked : undefined;
    case 'BinaryExpression': {
      const [left, right] = [textOf(node.left), textOf(node.right)];
      return left !== undefined && right !== undefined ? left + right : undefined;
    }
    default:
      return undefined;
  }
}

if (process.argv[1] === import.meta.filename) {
  const messages = collectMessages();
  const chinese = translations('zh-cn');
  const missing = [...messages].filter(([id]) => !chinese.has(id));
  if (process.argv[2]) {
    writeFileSync(
      process.argv[2],
      `${JSON.stringify(Object.fromEntries([...messages].map(([id, {text}]) => [id, text])), null, 2)}\n`
    );
  }
  for (const [id, {text, file}] of missing) console.log(`${file}\t${id}\t${text}`);
  const classical = translations('lzh');
  const notClassical = [...messages.keys()].filter(id => /^(gui|paint|cv\.paint)\./.test(id) && !classical.has(id));
  if (notClassical.length > 0) console.log(`Not in Classical Chinese: ${notClassical.join(', ')}`);
  console.log(`${messages.size} texts, ${missing.length} of them not in Chinese`);
}
