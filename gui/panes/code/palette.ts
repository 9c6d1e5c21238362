import type {CodeWorkspace} from '../../../platform/block-editor';

/** Within this time, all that changes the palette counts as one change. Nobody waits for one that is hidden. */
const PAUSE = 100;
const HIDDEN_PAUSE = 1000;
/** As many categories as one sees. */
const FIRST = 2;

interface Options {
  workspace: CodeWorkspace;
  /** Whether the user is dragging or pressing something, or has a menu open: it must not disappear. */
  isBusy: () => boolean;
  build: () => string;
  onChange: (xml: string) => void;
  /** A category that someone wants to see as soon as it is there. */
  takeWantedCategory: (isThere: (id: string) => boolean) => string | null;
  onShown: () => void;
}

/** Keeps the palette in step with the project. The user's place in it stays. */
export class Palette {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #next: (() => void) | null = null;
  #shown: string | null = null;
  #isOutdated = false;

  constructor(private readonly options: Options) {}

  /** Asks for a new look at the project. The first one is what everybody waits for. */
  request(): void {
    if (this.#shown === null) this.update();
    else this.#later(() => this.update());
  }

  update(): void {
    const xml = this.options.build();
    this.#fill(xml);
    this.options.onChange(xml);
  }

  /** Takes a palette that others have put into the store. */
  show(xml: string): void {
    if (xml && xml !== this.#shown) this.#fill(xml);
  }

  /** Draws every block anew: all texts have changed. */
  renew(): void {
    this.#isOutdated = true;
    this.update();
  }

  /** Blocks with menus may name what is no longer there. */
  renewMenusSoon(): void {
    this.options.workspace.getFlyout()!.forgetMenus();
    this.request();
  }

  #fill(xml: string): void {
    const {workspace, isBusy, takeWantedCategory, onShown} = this.options;
    if (isBusy()) return this.#later(() => this.#fill(xml));
    this.#cancel();
    const toolbox = workspace.getToolbox()!;
    // Everybody waits for the first blocks; the rest of them would take longer than these.
    const isFirst = this.#shown === null;
    toolbox.mostListed = isFirst ? FIRST : Infinity;
    workspace.getFlyout()!.setRecyclingEnabled(!this.#isOutdated);
    // Variables and custom blocks may differ although the text is the same.
    if (xml === this.#shown && !this.#isOutdated) toolbox.refreshSelection();
    else workspace.updateToolbox(xml);
    this.#shown = xml;
    this.#isOutdated = false;
    const wanted = takeWantedCategory(one => toolbox.getCategoryPositionById(one) !== null);
    if (wanted) toolbox.setSelectedCategoryById(wanted);
    onShown();
    if (isFirst) this.#later(() => this.#fill(xml));
  }

  #later(step: () => void): void {
    this.#cancel();
    this.#next = step;
    this.#timer = setTimeout(() => this.hurry(), this.options.workspace.isVisible() ? PAUSE : HIDDEN_PAUSE);
  }

  #cancel(): void {
    clearTimeout(this.#timer);
    this.#next = null;
  }

  /** Does at once what would come later: somebody looks at the palette. */
  hurry(): void {
    const next = this.#next;
    this.#cancel();
    next?.();
  }

  dispose(): void {
    this.#cancel();
  }
}
