export interface Arrangement {
  movesReportersDown: boolean;
  /** The heading of each group of variables. Without one they stay together. */
  headings: {global: string; local: string} | null;
  isLocal: (id: string) => boolean;
}

/** The variables of the category, and its lists. Each part begins with the button that makes one. */
export function splitData(elements: readonly Element[]): [variables: Element[], lists: Element[]] {
  const start = elements.findIndex(element => element.getAttribute('callbackKey') === 'MAKE_A_LIST');
  return start < 0 ? [[...elements], []] : [elements.slice(0, start), elements.slice(start)];
}

/** Reporters are the only blocks that have an id: their monitors bear it. */
const isReporter = ({id}: Element): boolean => id !== '';

export function arrange(part: Element[], {movesReportersDown, headings, isLocal}: Arrangement): Element[] {
  const reporters = part.filter(isReporter);
  const buttons = part.filter(({tagName}) => tagName === 'button');
  const blocks = part.filter(element => !isReporter(element) && !buttons.includes(element));
  const groups = headings ? grouped(reporters, headings, isLocal) : reporters;
  if (!movesReportersDown) return [...buttons, ...groups, ...blocks];
  blocks.at(-1)?.setAttribute('gap', '24');
  return [...blocks, ...buttons, ...groups];
}

function grouped(
  reporters: Element[],
  {global, local}: {global: string; local: string},
  isLocal: (id: string) => boolean
): Element[] {
  const group = (text: string, members: Element[]): Element[] => {
    if (!members.length) return [];
    const label = members[0].ownerDocument.createElementNS(members[0].namespaceURI, 'label');
    label.setAttribute('text', text);
    for (const member of members) member.setAttribute('gap', member === members.at(-1) ? '24' : '8');
    return [label, ...members];
  };
  return [
    ...group(
      global,
      reporters.filter(({id}) => !isLocal(id))
    ),
    ...group(
      local,
      reporters.filter(({id}) => isLocal(id))
    )
  ];
}
