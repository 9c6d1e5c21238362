/*
 * Keeps the block palette closed until pointer, keyboard focus or a category press asks for it,
 * depending on the 'toggle' setting. One object is made per code area; it adds a lock button,
 * hooks into dragging, category presses and the delete area, and collects the undoing of its hooks
 * in one list. Whatever opens or closes the palette goes through one method, which also brings the
 * button and a class on the body up to date. While the lock is on, pointer, focus and dragging
 * leave the palette alone.
 */
import type {CodeWorkspace, ScratchBlocks} from '../../../../../platform/block-editor';
import type {AddonApi, Userscript} from '../../api';
import lockPicture from './lock.svg?raw';
import unlockPicture from './unlock.svg?raw';
import style from './userstyle.css?inline';

/** Width of the categories, which are always there. */
const COLUMN = 60;
/** What belongs to the palette, for the focus. */
const PALETTE = '.blocklyToolboxDiv, .blocklyFlyout, .blocklyOutlinePalette, .kq-lock-button';

const run: Userscript = ({addon, msg}) =>
  addon.tab.whileCodeArea((workspace, library) => {
    const hiding = new HidingPalette(addon, workspace, library, msg);
    return () => hiding.end();
  });

class HidingPalette {
  readonly #ends: Array<() => void> = [];
  readonly #area: HTMLElement;
  readonly #button = document.createElement('button');
  /** Open until the user says otherwise; the code then stands beside it. */
  #isLocked = false;

  constructor(
    private readonly addon: AddonApi,
    private readonly workspace: CodeWorkspace,
    {points}: ScratchBlocks,
    private readonly msg: (key: string) => string
  ) {
    this.#area = workspace.getInjectionDiv() as HTMLElement;
    this.#button.type = 'button';
    this.#button.className = 'kq-lock-button';
    this.#button.addEventListener('click', () => this.#lock(!this.#isLocked));
    this.#area.append(this.#button);
    const opensFirst: boolean = addon.settings.get('lockLoad');
    // Opening by default means locked in the two hover modes, as the next pointer move would close
    // it otherwise. In click mode it is merely opened.
    if (opensFirst && !this.#isByClick) this.#lock(true);
    else this.#show(opensFirst);

    // Runs on a settings change. Click mode knows no lock, so a lock is dropped there, but a
    // palette that was locked stays open. In the other modes 'lockLoad' locks at once; without it
    // an existing lock is kept and an unlocked palette closes.
    const changed = (): void => {
      const wasLocked = this.#isLocked;
      if (this.#isByClick) {
        this.#isLocked = false;
        this.#show(wasLocked);
      } else if (addon.settings.get('lockLoad')) this.#lock(true);
      else if (!wasLocked) this.#show(false);
    };
    this.#ends.push(
      addon.settings.onChange(changed),
      // Whoever drags a block wants to see where it goes.
      points.dragStart.after(() => {
        if (!this.#isLocked) this.#show(false);
      }),
      points.categoryPress.instead((goOn, toolbox, id) => {
        if (!this.#isByClick) return goOn(toolbox, id);
        const isSame = toolbox.getSelectedCategoryId() === id;
        if (toolbox.isOpen && isSame) return this.#show(false);
        // One that has just opened is at the right place at once.
        if (toolbox.isOpen) return goOn(toolbox, id);
        // A press while the palette is closed selects the category directly, without goOn, and
        // then opens. This also holds for the category that was selected before.
        toolbox.setSelectedCategoryById(id);
        this.#show(true);
      }),
      // There the hidden palette still takes what is dropped on it.
      points.deleteArea.instead(
        (goOn, one, event) =>
          goOn(one, event) ??
          (this.#mode === 'hover' && (one as unknown) === workspace && this.#isOver(event, true) ? 2 : null)
      )
    );
    this.#followPointer();
    this.#followFocus();
  }

  get #mode(): 'hover' | 'cathover' | 'category' {
    return this.addon.settings.get('toggle');
  }
  get #isByClick(): boolean {
    return this.#mode === 'category';
  }
  get #isOpen(): boolean {
    return this.workspace.getToolbox()!.isOpen;
  }

  /**
   * The lock decides whether the palette lies over the code or beside it, so #isLocked must be set
   * before this is called. The body class follows the state read back from the toolbox, not the
   * argument.
   */
  #show(isOpen: boolean): void {
    this.workspace.getToolbox()!.setPalette({isOver: !this.#isLocked}, isOpen);
    document.body.classList.toggle('kq-palette-closed', !this.#isOpen);
    this.#button.innerHTML = this.#isLocked ? lockPicture : unlockPicture;
    this.#button.title = this.msg(this.#isLocked ? 'unlock' : 'lock');
    this.#button.setAttribute('aria-pressed', String(this.#isLocked));
  }

  /**
   * Unlocking leaves the palette open as well; the next pointer move, focus change or drag may
   * close it.
   */
  #lock(isLocked: boolean): void {
    this.#isLocked = isLocked;
    this.#show(true);
  }

  #isOver({clientX, clientY}: MouseEvent, countsPalette: boolean): boolean {
    const {left, right, top, bottom} = this.#area.getBoundingClientRect();
    const toolbox = this.workspace.getToolbox()!;
    const distance = this.workspace.RTL ? right - clientX : clientX - left;
    const palette = this.workspace.getFlyout()!.getWidth();
    const {isBelow} = toolbox.place;
    // With a palette 250 wide beside the categories, the area reaches 60 + 250 = 310 from the edge
    // if the palette counts, else 60. A pointer at distance 100 is thus inside only in the first
    // case. With the palette below, the width is the same for both, and the lower end makes the
    // difference.
    const width = isBelow ? palette : COLUMN + (countsPalette ? palette : 0);
    const end = isBelow && !countsPalette ? top + toolbox.HtmlDiv!.offsetHeight : bottom;
    return distance >= 0 && distance < width && clientY >= top && clientY < end;
  }

  #followPointer(): void {
    const follow = (event: PointerEvent): void => {
      // What is dragged opens nothing, and the palette stays until it is put down.
      if (this.#isByClick || this.#isLocked || (event.buttons && event.type !== 'pointerup')) return;
      // In 'cathover' the palette counts only once it is open: the categories open it, and the
      // pointer may then move on into the blocks. In 'hover' its place counts even while it is
      // closed.
      const isOver = this.#isOver(event, this.#isOpen || this.#mode === 'hover');
      if (isOver !== this.#isOpen) this.#show(isOver);
    };
    for (const type of ['pointermove', 'pointerup'] as const) {
      document.addEventListener(type, follow);
      this.#ends.push(() => document.removeEventListener(type, follow));
    }
  }

  /** By keyboard the palette is there as long as something in it has the focus. */
  #followFocus(): void {
    // One signal serves all listeners here, so a single abort removes them together.
    const events = new AbortController();
    const options = {capture: true, signal: events.signal};
    // A press in the palette moves the focus, too, by way of the code.
    let isByKey = false;
    for (const type of ['keydown', 'pointerdown'] as const) {
      document.addEventListener(type, () => void (isByKey = type === 'keydown'), options);
    }
    const follow = ({type, target, relatedTarget}: FocusEvent): void => {
      // On focusout the element that gains the focus is relatedTarget. It is null when the focus
      // goes nowhere in the page, which counts as outside and closes the palette.
      const gained = (type === 'focusin' ? target : relatedTarget) as Element | null;
      const isInside = gained?.closest(PALETTE) != null;
      if (isByKey && !this.#isLocked && isInside !== this.#isOpen) this.#show(isInside);
    };
    for (const type of ['focusin', 'focusout'] as const) this.#area.addEventListener(type, follow, options);
    this.#ends.push(() => events.abort());
  }

  /**
   * The hooks go first, so that nothing reopens the palette while the button, the body class and
   * the overlay are taken back.
   */
  end(): void {
    for (const end of this.#ends) end();
    this.#button.remove();
    document.body.classList.remove('kq-palette-closed');
    this.workspace.getToolbox()!.setPalette({isOver: false});
  }
}

export const resources = {'userscript.js': run, 'userstyle.css': style};
