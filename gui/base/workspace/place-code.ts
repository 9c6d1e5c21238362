import type {WorkspaceView} from '../reducers/editor/workspace-metrics';
import {DEFAULT_WORKSPACE_SCALE} from '../screen-sizes';

interface Placed {
  x?: unknown;
  y?: unknown;
}
interface PlacedBlock extends Placed {
  topLevel?: boolean;
}
type Blocks = PlacedBlock[] | {blocks: PlacedBlock[]; frames?: Placed[]; comments?: Placed[]};

const LEAST_MARGIN = 30;
const unseen: WorkspaceView = {scrollX: 0, scrollY: 0, scale: DEFAULT_WORKSPACE_SCALE};

/** Moves scripts and frames together, so that the first of them comes to stand at the given place. */
export function positionBlocks<T extends Blocks>(list: T, x: number, y: number): T {
  const {
    blocks,
    frames = [],
    comments = []
  } = Array.isArray(list) ? {blocks: list} : (list as Exclude<Blocks, PlacedBlock[]>);
  const scripts = blocks.filter(block => block.topLevel);
  const anchor = frames[0] ?? scripts[0];
  if (!anchor) return list;
  const dx = x - (Number(anchor.x) || 0);
  const dy = y - (Number(anchor.y) || 0);
  // Comments without a place stand beside their blocks.
  for (const placed of [...scripts, ...frames, ...comments.filter(({x}) => typeof x === 'number')]) {
    placed.x = (Number(placed.x) || 0) + dx;
    placed.y = (Number(placed.y) || 0) + dy;
  }
  return list;
}

/** Moves scripts to where the user looks at in a workspace: near its corner, or to the middle of a known viewport. */
export function positionBlocksInView<T extends Blocks>(
  list: T,
  view: WorkspaceView = unseen,
  isRtl = false,
  viewport?: {width: number; height: number}
): T {
  const {scrollX, scrollY, scale} = view;
  const marginX = Math.max(LEAST_MARGIN, (viewport?.width ?? 0) / 2 - 120);
  const marginY = Math.max(LEAST_MARGIN, (viewport?.height ?? 0) / 2 - 60);
  return positionBlocks(list, (isRtl ? scrollX + marginX : marginX - scrollX) / scale, (marginY - scrollY) / scale);
}
