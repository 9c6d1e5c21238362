import type {CodeBlock, CodeWorkspace} from '../../../../../platform/block-editor';

/** A block of the palette, as its category lists it. */
export interface PaletteEntry {
  category: string;
  key: string;
  xml: Element;
}

/** Pins are stored under these names: the type, and what tells blocks of the same type apart. */
const keyOf = (type: string, variable: () => string | undefined, procedure: () => string | undefined): string => {
  if (type === 'data_variable' || type === 'data_listcontents') return `${type}||v||${variable()}`;
  return type === 'procedures_call' ? `${type}||p||${procedure()}` : type;
};

export const keyOfBlock = (block: CodeBlock): string =>
  keyOf(
    block.type,
    () => block.getVars()[0],
    () => block.getProcCode!()
  );

const keyOfXml = (xml: Element): string =>
  keyOf(
    xml.getAttribute('type')!,
    () => xml.querySelector('field')?.id,
    () => xml.querySelector('mutation')?.getAttribute('proccode') ?? undefined
  );

/** All that the palette offers just now, in its order. */
export function listPalette(workspace: CodeWorkspace): PaletteEntry[] {
  const categories = workspace.getToolbox()!.getToolboxItems() as any[];
  return categories.flatMap(({json = {}}) => {
    const {id, contents = [], custom} = json;
    const fixed: Element[] = contents.flatMap(({blockxml}: {blockxml?: Element}) => blockxml ?? []);
    const changing = custom ? (workspace.getToolboxCategoryCallback(custom)?.(workspace as never) as Element[]) : [];
    return [...fixed, ...changing]
      .filter(xml => xml.tagName?.toLowerCase() === 'block')
      .map(xml => ({category: id, key: keyOfXml(xml), xml}));
  });
}
