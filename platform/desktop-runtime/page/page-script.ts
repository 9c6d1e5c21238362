import {createLine} from '../line';
import {startBridge} from './bridge';
import {openByteFile} from './byte-file';
import {showContextMenus} from './context-menu';
import {startFrame, type FrameFacts} from './frame';
import {watchKeys} from './keys';
import {guardLinks} from './links';
import {askForPermissions} from './permissions';
import {readBeside} from './read-beside';
import {keepTitle} from './title';
import {keepUploadsUnwatched} from './uploads';
import {watchWindow} from './window-events';

/** What runs in every frame of a window before the page's own scripts. */
export function pageScript(facts: FrameFacts, bridge?: string): string {
  const start =
    bridge === undefined
      ? ''
      : // What a page has made itself, or taken from a file, has its origin but no right to its bridge.
        `if (location.protocol !== 'blob:')
          (${startBridge})(frame, ${createLine}, ${openByteFile}, ${readBeside}, function (shell) {${bridge}\n});`;
  return `(() => {
    const frame = (${startFrame})(${JSON.stringify(facts)});
    if (!frame) return;
    (${watchKeys})(frame);
    (${guardLinks})(frame);
    (${showContextMenus})(frame);
    (${keepUploadsUnwatched})(frame);
    if (frame.isMain) {
      (${askForPermissions})(frame);
      (${keepTitle})(frame);
      (${watchWindow})(frame);
      // Before its first address a window holds an empty page for a moment.
      if (location.href !== 'about:blank' && location.protocol !== 'data:') {
        frame.tell({do: 'begin'});
        ${start}
      }
    }
    frame.tell({do: 'hello', heapLimit: performance.memory?.jsHeapSizeLimit ?? 0});
  })();`;
}
