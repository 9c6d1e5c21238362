/*
 * Gives workspace comments a button and a shortcut that swap their textarea for a rendered
 * preview. On opening, the text is split at its block fences: what lies outside goes through the
 * Markdown reader, what lies inside is read as scripts and drawn as pictures. The textarea stays
 * the owner of the text, and the preview is built anew each time it opens. A map keeps the state
 * of equipped comments, which the shortcut and the teardown both go through.
 */
import type {CodeComment, ScratchBlocks} from '../../../../../platform/block-editor';
import {keyName} from '../../../../../ui/commands/key-strings';
import {picturesAllowedBy} from '../../../../../vm/extensions/allowed-pictures';
import {drawBlock} from '../../../../base/workspace/block-picture';
import type {Userscript} from '../../api';
import {makeScriptReader} from './block-notation';
import {readMarkdown, type Piece} from './markdown';
import style from './userstyle.css?inline';

/**
 * The one capturing group matters: split then puts the inside of fences at odd places. Text a, a
 * fence with hide, then text b gives a, hide, b. A second group would shift that count.
 */
const FENCE = /```(?:scratchblocks|scratch|sb3|sb2)\n([\s\S]*?)```/gi;
/**
 * Shrinks the drawn size but not the viewBox: a picture 200 wide takes up 135 pixels.
 */
const SCALE = 0.675;

const run: Userscript = ({addon, msg, console}) =>
  addon.tab.whileCodeArea((workspace, library) => {
    const readScripts = makeScriptReader(library.ScratchMsgs.english);
    // Keeps the order in which comments were equipped, which the clearing of old entries relies
    // on.
    const ends = new Map<CodeComment, {toggle: () => void; isShown: () => boolean; end: () => void}>();

    const draw = (text: string): Node => {
      try {
        return drawScripts(library, readScripts(text));
      } catch (error) {
        // A fence that can't be read or drawn shows its own text instead, and the rest of the
        // preview still appears.
        console.warn('scratchblocks render error:', error);
        return toNode({tag: 'pre', children: [text]}, () => false);
      }
    };
    const render = (text: string): Node[] => {
      const {securityManager} = addon.tab.traps.vm.extensionManager;
      // The question goes to the security manager of the VM, and the answer may come later.
      const mayShow = picturesAllowedBy(async url => securityManager.canFetch(url));
      // Every other part is what a fence holds.
      return text
        .split(FENCE)
        .flatMap((part, i) => (i % 2 ? draw(part.trim()) : readMarkdown(part).map(piece => toNode(piece, mayShow))));
    };

    const equip = (comment: CodeComment): void => {
      // Those of the sprite that was shown before are gone.
      for (const one of ends.keys()) {
        // Stops at the first living comment, so dead ones behind it can stay for a while. The
        // shortcut therefore checks for them again.
        if (!one.isDeadOrDying()) break;
        ends.delete(one);
      }
      const area = comment.body.querySelector('textarea')!;
      const preview = document.createElement('div');
      preview.className = 'zp-md-preview-container';
      const button = document.createElement('button');
      Object.assign(button, {type: 'button', className: 'zp-md-toggle-button'});
      let isShown = false;
      const show = (): void => {
        // The label names the present mode, while the title tells what a click would do.
        button.dataset.mode = isShown ? 'preview' : 'edit';
        button.textContent = msg(button.dataset.mode);
        button.title = msg(isShown ? 'toggle-to-edit' : 'toggle-to-preview');
        area.style.display = isShown ? 'none' : '';
        preview.style.display = isShown ? '' : 'none';
        // Going back to editing empties the preview, so nothing outdated is kept.
        preview.replaceChildren(...(isShown ? render(area.value) : []));
      };
      const toggle = (): void => {
        isShown = !isShown;
        show();
        // Has to follow show(), because a hidden textarea can't take the focus.
        if (!isShown) area.focus();
      };
      // Keeps the press from handlers further out, which would otherwise receive it as a press on
      // the comment.
      button.addEventListener('pointerdown', event => event.stopPropagation());
      button.addEventListener('click', toggle);
      for (const type of ['pointerdown', 'wheel']) {
        // Passive listeners never cancel the event, so the browser can scroll the preview without
        // waiting for them.
        preview.addEventListener(type, event => event.stopPropagation(), {passive: true});
      }
      const holder = document.createElement('div');
      holder.className = 'zp-md-toggle-container';
      holder.append(button);
      comment.tools.append(holder);
      comment.body.append(preview);
      show();
      // Undoes what was added and brings the textarea back, even if the preview was open.
      const end = (): void => {
        holder.remove();
        preview.remove();
        area.style.display = '';
      };
      ends.set(comment, {toggle, isShown: () => isShown, end});
    };

    const press = (event: KeyboardEvent): void => {
      if (keyName(event) !== 'm' || !(event.ctrlKey || event.metaKey) || event.altKey) return;
      // An open preview counts without focus, since its textarea is hidden. With one preview open
      // and the cursor in another comment, both are toggled.
      const meant = [...ends].filter(
        ([comment, {isShown}]) =>
          !comment.isDeadOrDying() && (isShown() || comment.getSvgRoot().contains(document.activeElement))
      );
      // With no comment meant, the key press goes on to other handlers untouched.
      if (!meant.length) return;
      event.preventDefault();
      event.stopPropagation();
      for (const [, {toggle}] of meant) toggle();
    };
    // Listens in the capture phase to come before handlers on inner elements. The removal must
    // pass the same flag, or the listener would stay.
    document.addEventListener('keydown', press, true);
    for (const comment of workspace.getTopComments(false)) equip(comment as unknown as CodeComment);
    const stop = library.points.commentShown.after((_, comment) => {
      // The hook belongs to the library, not to one workspace, so comments of others are passed
      // over.
      if ((comment.workspace as unknown) === workspace) equip(comment);
    });
    return () => {
      stop();
      document.removeEventListener('keydown', press, true);
      for (const {end} of ends.values()) end();
    };
  });

/** Pictures follow once it is known that they may be shown. */
function toNode(piece: Piece | string, mayShow: (picture: string) => Promise<boolean> | boolean): Node {
  // Typed markup such as <b> ends up in a text node and shows as characters.
  if (typeof piece === 'string') return document.createTextNode(piece);
  const element = document.createElement(piece.tag);
  const {src, ...attributes} = piece.attributes ?? {};
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  // The source is set after a yes; until then, and after a no, the image has just its alt text.
  if (src) void Promise.resolve(mayShow(src)).then(isAllowed => isAllowed && element.setAttribute('src', src));
  element.append(...piece.children.map(child => toNode(child, mayShow)));
  return element;
}

function drawScripts({Xml}: ScratchBlocks, scripts: readonly string[]): Node {
  const holder = document.createElement('div');
  holder.className = 'scratchblocks-preview';
  for (const script of scripts) {
    const picture = drawBlock(Xml.textToDom(script));
    // Gives up the whole fence, including scripts already drawn, and the caller falls back to the
    // plain text.
    if (!picture) throw new Error('Nothing to see');
    const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
    const {width, height, shape} = picture;
    svg.setAttribute('class', 'scratchblocks-style-scratch3 blocklyPicture');
    svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
    svg.setAttribute('width', String(width * SCALE));
    svg.setAttribute('height', String(height * SCALE));
    // The drawing is kept for whoever needs it next.
    svg.append(shape.cloneNode(true));
    holder.append(svg);
  }
  return holder;
}

export const resources = {'userscript.js': run, 'userstyle.css': style};
