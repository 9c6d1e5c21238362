/*
 * Describes a step of reading or writing a tree to a listener, and turns message keys into the
 * text that such a report carries.
 */
import {formatIfDescriptor, type MessageDescriptor} from '../common/format-descriptor';

/** How far reading or writing a tree has come. */
export interface TreeProgress {
  phase: 'write' | 'pack';
  /** In the editor's language. */
  message: string;
  completed: number;
  total: number;
}
export type OnTreeProgress = (progress: TreeProgress) => void;

/**
 * `satisfies` checks the entries yet keeps their exact keys, so a misspelt key given to
 * `progressText` fails to compile.
 */
const messages = {
  readingProject: {id: 'vn.git.readingProject', default: 'Reading project…'},
  writingPlinken: {id: 'vn.git.writingPlinken', default: 'Writing plinken source…'},
  writingAssets: {id: 'vn.git.writingAssets', default: 'Writing assets for {spriteName}…'},
  rebuildingPlinken: {id: 'vn.git.rebuildingPlinken', default: 'Rebuilding project from plinken…'},
  compressing: {id: 'vn.git.compressing', default: 'Compressing project…'}
} satisfies Record<string, MessageDescriptor>;

/**
 * `writingAssets` needs `spriteName` in `values`; the other texts have no placeholder.
 */
export function progressText(message: keyof typeof messages, values?: Record<string, unknown>): string {
  return formatIfDescriptor(messages[message], values);
}
