import {xmlEscape} from '../../common/xml-escape';
import {readXml, type XmlNode} from '../../project/xml-node';
import {getExtensionIdForOpcode} from '../../serialization/sb3/extension-id';
import {BlockType} from './constants';

/** Values that any block may offer in the palette. */
const plainShadows = [
  'text',
  'math_number',
  'math_integer',
  'math_whole_number',
  'math_positive_number',
  'math_angle',
  'colour_picker',
  'matrix',
  'note',
  'looks_costume',
  'sound_sounds_menu'
];

const ENTRIES = ['sep', 'label', 'block'];

/**
 * A palette entry can be a text of XML, and that can hold any block, filled in: also one that runs code in the page as
 * soon as somebody takes it. Of what a sandbox sends, only separators, labels and its own blocks are kept. What is given
 * back does that for one entry, and throws when nothing is left of it.
 */
export function createEntryGuard(id: string, entries: any[], menus: object): (entry: any) => any {
  const isOwn = (entry: any): boolean => getExtensionIdForOpcode(`${id}_${entry.opcode}`) === id;
  const blocks = new Set(entries.flatMap(entry => (entry?.opcode && isOwn(entry) ? [`${id}_${entry.opcode}`] : [])));
  const shadows = new Set([...blocks, ...plainShadows, ...Object.keys(menus).map(name => `${id}_menu_${name}`)]);

  function write({name, attributes, children, text}: XmlNode): string {
    const inside = (): string => children.map(write).join('');
    const withName = `${name} name="${xmlEscape(attributes.name ?? '')}"`;
    switch (name) {
      case 'sep':
        return `<sep gap="${Number(attributes.gap) || 36}"/>`;
      case 'label':
        return `<label text="${xmlEscape(attributes.text ?? '')}"></label>`;
      case 'block':
      case 'shadow': {
        const isAllowed = (name === 'block' ? blocks : shadows).has(attributes.type);
        return isAllowed ? `<${name} type="${xmlEscape(attributes.type)}">${inside()}</${name}>` : '';
      }
      case 'value':
      case 'statement':
        return `<${withName}>${inside()}</${name}>`;
      case 'next':
        return `<next>${inside()}</next>`;
      case 'field':
        return `<${withName}>${xmlEscape(text)}</field>`;
      default:
        return '';
    }
  }

  return entry => {
    if (entry?.opcode && !isOwn(entry)) throw new Error(`"${entry.opcode}" is one of the editor's own blocks`);
    if (entry?.blockType !== BlockType.XML) return entry;
    const parts = readXml(`<xml>${entry.xml}</xml>`).children.filter(({name}) => ENTRIES.includes(name));
    const xml = parts.map(write).join('');
    if (!xml) throw new Error('The entry has no block of the extension');
    return {...entry, xml};
  };
}
