/*
 * Passes a bitmap on to the system clipboard when the paint editor's own clipboard is set to a
 * single item with a single picture. A listener on the redux store picks out that action, draws
 * the picture on a canvas of the same size and writes it as PNG.
 */
import type {SavedItem} from '../../../../../paint/drawing/saved-item';
import type {Userscript} from '../../api';

const run: Userscript = ({addon, console}) => {
  const {redux} = addon.tab;
  redux.initialize();
  const follow = ({detail}: CustomEvent<{action: {type: string}}>): void => {
    if (detail.action.type !== 'scratch-paint/clipboard/SET') return;
    const [item, ...others]: SavedItem[] = redux.state.scratchPaint.clipboard.items;
    const [picture] = item?.pictures ?? [];
    // Drawings are no pictures yet, and what holds several could not be told apart.
    if (!picture || others.length || item.pictures.length > 1) return;
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    canvas.getContext('2d')!.drawImage(picture, 0, 0);
    // The item takes the promise of the PNG, so the write begins without waiting for the encoding;
    // a failure of either ends in the log.
    navigator.clipboard
      .write([new ClipboardItem({'image/png': canvas.convertToBlob()})])
      .catch(error => console.error(error));
  };
  addon.self.whileOn(() => {
    redux.addEventListener('statechanged', follow);
    return () => redux.removeEventListener('statechanged', follow);
  });
};

export const resources = {'userscript.js': run};
