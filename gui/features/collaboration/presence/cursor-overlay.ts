/*
 * Keeps a layer over the block workspace with a marker for each remote member heard from, and a
 * text input for this user. Incoming presence events update a member's record, and the marker is
 * then placed from it; a workspace change places them all anew. In the other direction, pointer
 * moves and typed text are converted and handed to the presence channel. Positions travel in
 * workspace units, so that members with different scroll and zoom point at the same block.
 * `destroy` must be called to end the listeners on the document and window.
 */
import type {CodeWorkspace} from '../../../../platform/block-editor';
import {normalizeEventKey} from '../../../../ui/commands/key-strings';
import {takesText} from '../../../../ui/commands/takes-text';
import type {Collaboration} from '../../../base/rooms/collaboration';
import './cursor-overlay.css';
import {colourOf} from '../../../base/rooms/member-colour';
import {MAX_CHAT} from '../protocol/payload-checks';
import type {Cursor, PresenceChannel} from './presence-channel';

const CHAT_KEY = '/';
const POINTER =
  'M4.037 4.688a.495.495 0 0 1 .651-.651l16 6.5a.5.5 0 0 1-.063.947l-6.124 1.58a2 2 0 0 0-1.438 1.435l-1.579 6.126a.5.5 0 0 1-.947.063z';

interface Place {
  x: number;
  y: number;
}
interface Remote {
  element: HTMLElement;
  label: HTMLElement;
  chat: HTMLElement;
  /** Null until the member's pointer is over a workspace. */
  cursor: Cursor | null;
}

/** Shows where in the scripts the others point, and what they say there; tells them the same of this user. */
export class CursorOverlay {
  readonly #workspace: CodeWorkspace;
  readonly #presence: PresenceChannel;
  readonly #service: Collaboration;
  readonly #container: HTMLElement;
  readonly #layer = element('div', 'collaboration-cursor-layer');
  readonly #input = element('input', 'field collaboration-chat-input');
  readonly #remotes = new Map<string, Remote>();
  /**
   * Its signal ends the listeners on document, window and container at once.
   */
  readonly #end = new AbortController();
  readonly #stops: Array<() => void>;
  /** Of the own pointer, within the container. */
  #pointer: Place | null = null;

  constructor(workspace: CodeWorkspace, presence: PresenceChannel, service: Collaboration) {
    this.#workspace = workspace;
    this.#presence = presence;
    this.#service = service;
    this.#container = workspace.getInjectionDiv() as HTMLElement;
    const input = this.#input;
    Object.assign(input, {
      hidden: true,
      maxLength: MAX_CHAT,
      placeholder: service.translations.chatPlaceholder ?? 'Say something... (max 500 chars)'
    });
    this.#layer.append(input);
    this.#container.append(this.#layer);
    this.#listen();
    // Cursors are stored in workspace units, so their place on the screen is out of date once the
    // workspace scrolls or zooms.
    const follow = (): void => {
      for (const remote of this.#remotes.values()) this.#place(remote);
    };
    workspace.addChangeListener(follow);
    this.#stops = [
      () => workspace.removeChangeListener(follow),
      presence.listen('cursor-move', (id, cursor) => {
        const remote = this.#remoteOf(id);
        remote.cursor = cursor;
        this.#place(remote);
      }),
      presence.listen('cursor-leave', id => {
        const remote = this.#remoteOf(id);
        remote.cursor = null;
        this.#place(remote);
      }),
      presence.listen('cursor-chat', (id, text) => {
        const remote = this.#remoteOf(id);
        // Null hides the bubble. The text is kept even if no cursor is known yet, and shows when
        // one arrives.
        Object.assign(remote.chat, {hidden: text === null, textContent: text ?? ''});
        this.#place(remote);
      }),
      presence.listen('user-gone', id => {
        this.#remotes.get(id)?.element.remove();
        this.#remotes.delete(id);
      })
    ];
  }

  destroy(): void {
    this.#end.abort();
    for (const stop of this.#stops) stop();
    this.#layer.remove();
  }

  // The others

  #remoteOf(id: string): Remote {
    // Whichever event comes first creates the record, so a chat may precede the first move.
    const known = this.#remotes.get(id);
    if (known) return known;
    // The name is read once, when the record is made; label and colour keep it from then on.
    const name = this.#service.getConnectedUsers().find(user => user.id === id)?.username ?? '';
    const remote: Remote = {
      element: element('div', 'collaboration-remote-cursor'),
      label: element('span', 'collaboration-cursor-label'),
      chat: element('span', 'collaboration-cursor-chat'),
      cursor: null
    };
    remote.element.style.setProperty('--own', colourOf(name));
    // Setting `innerHTML` replaces all children, so label and chat are appended after it. The name
    // goes in through `textContent` and is not parsed as markup.
    remote.element.innerHTML = `<svg class="collaboration-cursor-icon" viewBox="0 0 24 24"><path d="${POINTER}"/></svg>`;
    remote.element.append(remote.label, remote.chat);
    remote.element.hidden = remote.chat.hidden = true;
    remote.label.textContent = name;
    this.#layer.append(remote.element);
    this.#remotes.set(id, remote);
    return remote;
  }

  /** A pointer over another target's scripts points at nothing here. */
  #place({element: shown, chat, cursor}: Remote): void {
    const target = this.#service.vm?.editingTarget;
    // Either a matching id or a matching name is enough to show the cursor.
    shown.hidden = !cursor || (cursor.targetId !== target?.id && cursor.targetName !== target?.getName());
    if (!cursor || shown.hidden) return;
    const {x, y} = this.#toPage(cursor);
    shown.style.translate = `${x}px ${y}px`;
    if (chat.hidden) return;
    // What would be cut off at the edge moves inwards.
    const {width, height} = chat.getBoundingClientRect();
    const {clientWidth} = this.#layer;
    // In a layer 800 wide, a bubble 200 wide at x = 700 moves by 800 - 700 - 200 - 8 = -108. At y
    // = 10 and with a height of 30 it moves down by 30 + 14 - 10 = 34. With room enough both are
    // 0.
    chat.style.translate = `${Math.min(0, clientWidth - x - width - 8)}px ${Math.max(0, height + 14 - y)}px`;
  }

  #toPage({x, y}: Place): Place {
    const {scale, RTL} = this.#workspace;
    const origin = this.#workspace.getOriginOffsetInPixels();
    // Right-to-left workspaces are mirrored, so a position sent from one fits a left-to-right one
    // too.
    const column = RTL ? this.#workspace.getWidth() - x : x;
    return {x: origin.x + column * scale, y: origin.y + y * scale};
  }

  /**
   * Undoes `#toPage`: with the origin at 100 and a scale of 2, x = 30 becomes 160 there, and (160
   * - 100) / 2 = 30 here.
   */
  #toWorkspace({x, y}: Place): Place {
    const {scale, RTL} = this.#workspace;
    const origin = this.#workspace.getOriginOffsetInPixels();
    const column = (x - origin.x) / scale;
    return {x: RTL ? this.#workspace.getWidth() - column : column, y: (y - origin.y) / scale};
  }

  // This user

  #listen(): void {
    const {signal} = this.#end;
    const container = this.#container;
    const input = this.#input;
    // Whoever drags a block has the events go to the document.
    document.addEventListener(
      'pointermove',
      ({clientX, clientY}) => {
        const {left, top, right, bottom} = container.getBoundingClientRect();
        if (clientX < left || clientX > right || clientY < top || clientY > bottom) {
          // Clearing the pointer makes this happen once per exit. While the chat is open the
          // pointer is kept, as the input is placed by it.
          if (this.#pointer && input.hidden) this.#leave();
          return;
        }
        this.#pointer = {x: clientX - left, y: clientY - top};
        this.#tell();
        if (!input.hidden) this.#placeInput();
      },
      {signal, passive: true, capture: true}
    );
    document.documentElement.addEventListener('pointerleave', () => this.#pointer && this.#leave(), {signal});
    // Scrolling brings other scripts under a resting pointer, without a `pointermove`.
    container.addEventListener('wheel', () => this.#pointer && this.#tell(), {signal, passive: true});
    window.addEventListener('keydown', event => this.#openChat(event), {signal});
    // The whole text is sent after each change, not just the new letters.
    input.addEventListener('input', () => this.#presence.sendCursorChat(input.value));
    input.addEventListener('pointerdown', event => event.stopPropagation());
    input.addEventListener('keydown', event => {
      // Keeps typed keys from shortcuts further up, the chat key's listener on the window among
      // them.
      event.stopPropagation();
      // An Enter that confirms an input method's composition must not close the chat.
      if (!event.isComposing && (event.key === 'Enter' || event.key === 'Escape')) input.blur();
    });
    // Enter, Escape and a click elsewhere all close the chat through here, so the others are told
    // in one place.
    input.addEventListener('blur', () => {
      input.hidden = true;
      input.value = '';
      this.#presence.sendCursorChat(null);
    });
  }

  #leave(): void {
    this.#pointer = null;
    this.#presence.sendCursorLeave();
  }

  /**
   * Needs a known pointer; callers check or set it first.
   */
  #tell(): void {
    const target = this.#service.vm?.editingTarget;
    this.#presence.sendCursor({
      ...this.#toWorkspace(this.#pointer!),
      targetId: target?.id,
      targetName: target?.getName(),
      isStage: target?.isStage ?? false
    });
  }

  #openChat(event: KeyboardEvent): void {
    // Leaves the key alone where text is being written, so that it is typed there as usual.
    if (!this.#input.hidden || takesText(document.activeElement as HTMLElement)) return;
    const key = this.#service.customShortcuts.collaborationChat ?? CHAT_KEY;
    if (normalizeEventKey(event).toLowerCase() !== key.toLowerCase() && event.key !== key) return;
    // The input gets the focus during this very key press; without this the key's character would
    // land in it.
    event.preventDefault();
    if (!this.#pointer) return;
    // A hidden input has no size to place it by and cannot take the focus, so it is shown first.
    this.#input.hidden = false;
    this.#placeInput();
    this.#input.focus();
  }

  /** Beside the pointer, and never out of sight. */
  #placeInput(): void {
    const {x, y} = this.#pointer!;
    const {clientWidth, clientHeight} = this.#layer;
    const {offsetWidth, offsetHeight, style} = this.#input;
    // In a layer 600 wide, an input 200 wide for x = 500 goes to min(515, 396) = 396. If the layer
    // is too narrow, the margin of 4 wins.
    style.left = `${Math.max(4, Math.min(x + 15, clientWidth - offsetWidth - 4))}px`;
    style.top = `${Math.max(4, Math.min(y - 15, clientHeight - offsetHeight - 4))}px`;
  }
}

function element<Name extends 'div' | 'span' | 'input'>(name: Name, className: string): HTMLElementTagNameMap[Name] {
  return Object.assign(document.createElement(name), {className});
}
