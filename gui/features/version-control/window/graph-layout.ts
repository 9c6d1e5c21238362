import type {BranchOids, GraphNode} from '../history/commit-graph';

/** In pixels. */
export const laneWidth = 16;
export const dotRadius = 5;
export const rowHeight = 42;

const COLORS = ['#4db6ac', '#9575cd', '#64b5f6', '#f06292', '#ba68c8', '#4fc3f7', '#81c784', '#ffb74d', '#e57373'];
const NO_COLOR = '#888';

export interface GraphRow extends GraphNode {
  lane: number;
  color: string;
  /** Of its parents: the lane, and the place among the rows, -1 when the parent is not there. */
  edges: Array<{lane: number; index: number}>;
}
export interface GraphLayout {
  rows: GraphRow[];
  lanesCount: number;
}

/** Gives each branch a lane and a colour, and each commit its place. */
export function layoutCommitGraph(
  nodes: readonly GraphNode[],
  logs: readonly BranchOids[],
  remoteBranches: readonly string[]
): GraphLayout {
  const names = [...logs.map(({branch}) => branch), ...remoteBranches];
  const colors = new Map(names.map((name, i) => [name, COLORS[i % COLORS.length]]));
  const lanes = new Map(logs.map(({branch}, lane) => [branch, lane]));
  // A branch's newest commit stands in its lane, whatever other branches hold it.
  const laneOf = new Map(logs.flatMap(({oids: [tip]}, lane) => (tip ? [[tip, lane]] : [])));
  for (const {oid, branches, parents} of nodes) {
    if (laneOf.has(oid)) continue;
    const own = branches.flatMap(branch => lanes.get(branch) ?? []);
    laneOf.set(oid, own.length ? Math.min(...own) : (laneOf.get(parents[0]) ?? 0));
  }
  const index = new Map(nodes.map(({oid}, i) => [oid, i]));
  const rows = nodes.map(node => ({
    ...node,
    lane: laneOf.get(node.oid)!,
    color: colors.get(node.branches[0]) ?? NO_COLOR,
    edges: node.parents.map(oid => ({lane: laneOf.get(oid) ?? 0, index: index.get(oid) ?? -1}))
  }));
  return {rows, lanesCount: Math.max(logs.length, 1)};
}

/** Of each lane: that of its newest commit. */
export const laneColors = ({rows, lanesCount}: GraphLayout): string[] =>
  Array.from({length: lanesCount}, (_, lane) => rows.find(row => row.lane === lane)?.color ?? NO_COLOR);
