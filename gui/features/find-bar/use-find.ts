import {useEffect, useMemo, useRef, useState} from 'react';
import type {CodeBlock} from '../../../platform/block-editor';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import type {VM} from '../../../vm/virtual-machine';
import {WorkspaceNavigator, type BlockReference} from '../../base/workspace/workspace-navigator';
import {showAsset} from '../../panes/asset-list/show-asset';
import {readCatalogue, type Catalogue, type FindItem, type FindSource} from './catalogue';
import {search, type Match, type SearchOptions} from './search';
import {usesOf} from './uses';

/** The chosen item, and which of its blocks is shown. */
export interface Chosen {
  item: FindItem;
  uses: BlockReference[];
  at: number;
}

/** Between a block that was found and the list of results. */
const MARGIN = 32;
/** Beside the list there is room for a block, or else it goes below. */
const ROOM = 280;
const named = ['define', 'receive', 'var', 'VAR', 'list', 'LIST'];

/** The items of a tab, those that fit the text, and the way to them. */
export function useFind(vm: VM, source: FindSource, text: string, {isCaseSensitive, isRegExp}: SearchOptions) {
  const [catalogue, setCatalogue] = useState<Catalogue | null>(null);
  const [wanted, setWanted] = useState<readonly FindItem[] | null>(null);
  const [chosen, setChosen] = useState<Chosen | null>(null);
  /** None once the project has changed. */
  const current = useRef<Catalogue | null>(null);
  const navigator = useRef<WorkspaceNavigator | null>(null);

  useEffect(() => {
    const forget = (): void => {
      current.current = null;
    };
    forget();
    vm.on('PROJECT_CHANGED', forget);
    vm.on('workspaceUpdate', forget);
    return () => {
      vm.off('PROJECT_CHANGED', forget);
      vm.off('workspaceUpdate', forget);
    };
  }, [vm, source]);

  const matches = useMemo(() => {
    const items = catalogue?.items ?? [];
    if (wanted) return wanted.map((item): Match => ({item, start: 0, length: 0}));
    return search(items, text, {isCaseSensitive, isRegExp});
  }, [catalogue, wanted, text, isCaseSensitive, isRegExp]);

  /** Reads the project again if it has changed. */
  const refresh = (): Catalogue => {
    if (current.current) return current.current;
    const library = ScratchBlocksLoader.isLoaded() ? ScratchBlocksLoader.get() : null;
    const read = readCatalogue(vm, source, library);
    current.current = read;
    setCatalogue(read);
    setChosen(null);
    return read;
  };

  const show = (use: BlockReference | undefined, list: Element | null): void => {
    if (!use || !ScratchBlocksLoader.isLoaded()) return;
    const guide = (navigator.current ??= new WorkspaceNavigator(vm, ScratchBlocksLoader.get()));
    const workspace = guide.getWorkspace();
    if (workspace && list) {
      const area = workspace.getInjectionDiv().getBoundingClientRect();
      const {right, bottom} = list.getBoundingClientRect();
      const isBelow = area.right - right < ROOM && bottom < (area.top + area.bottom) / 2;
      guide.offsetX = (isBelow ? 0 : Math.max(0, right - area.left - workspace.getMetrics().absoluteLeft)) + MARGIN;
      guide.offsetY = (isBelow ? Math.max(0, bottom - area.top) : 0) + MARGIN;
    }
    guide.scrollBlockIntoView(use);
  };

  const step = (delta: number, list: Element | null): void => {
    if (!chosen?.uses.length) return;
    const at = (chosen.at + delta + chosen.uses.length) % chosen.uses.length;
    setChosen({...chosen, at});
    show(chosen.uses[at], list);
  };

  /** Leads to the item's block, or to the next one when it is chosen again. */
  const choose = (item: FindItem, list: Element | null, from = catalogue, start?: string): void => {
    if (chosen?.item === item && !start) return step(1, list);
    if (item.index !== undefined) {
      setChosen({item, uses: [], at: 0});
      return showAsset(item.index);
    }
    const uses = usesOf(vm, item, from!.targetId);
    const first = uses.findIndex(use => (start ? use.id === start : use.targetId === from!.targetId));
    setChosen({item, uses, at: Math.max(0, first)});
    show(uses[Math.max(0, first)], list);
  };

  return {
    matches,
    chosen,
    refresh,
    step,
    choose,
    showAll: () => setWanted(null),
    /** For another text: what was chosen for the former one no longer counts. */
    startAnew(): void {
      setWanted(null);
      setChosen(null);
      refresh();
    },
    /** Lists only what a block stands for, beginning with that block. */
    showBlock(block: CodeBlock, list: Element | null): void {
      const read = refresh();
      const variable = block.type.startsWith('data_') ? block.getVars()[0] : null;
      const found = read.items.filter(({kind, id, uses}) =>
        variable ? id === variable : kind !== 'block' && uses.includes(block.id)
      );
      setWanted(found);
      if (found.length) choose(found[0], list, read, block.id);
    }
  };
}

/** Whether the uses of an item are counted, even if there is only one. */
export const isCounted = ({item, uses}: Chosen): boolean => uses.length > 1 || named.includes(item.kind);
