import type {CodeWorkspace} from '../../../platform/block-editor';

/** What a workspace shows: the upper left corner of the view. */
export interface View {
  left: number;
  top: number;
}

/** Views nearer than this count as one. */
const NEAR = 64;
/** Of the whole page: whoever leads the user somewhere, one way leads back. */
const back: View[] = [];
const forward: View[] = [];

const isNear = (a: View, b: View): boolean => Math.hypot(a.left - b.left, a.top - b.top) < NEAR;

/** The views between which the user was led. */
export class NavigationHistory {
  constructor(private readonly getWorkspace: () => CodeWorkspace | null) {}

  /** Notes the current view, unless it is the one noted last. */
  storeView(): void {
    forward.length = 0;
    const view = this.#view();
    const last = this.peek();
    if (view && !(last && isNear(last, view))) back.push(view);
  }

  peek(): View | null {
    return back.at(-1) ?? null;
  }

  goBack(): void {
    const view = this.#view();
    if (!view || !back.length) return;
    if (back.length > 1 && isNear(view, back.at(-1)!)) forward.push(back.pop()!);
    this.#show(back.at(-1)!);
  }

  goForward(): void {
    const next = forward.pop();
    if (!next) return;
    back.push(next);
    this.#show(next);
  }

  #view(): View | null {
    const metrics = this.getWorkspace()?.getMetrics();
    return metrics ? {left: metrics.viewLeft, top: metrics.viewTop} : null;
  }

  #show({left, top}: View): void {
    const workspace = this.getWorkspace();
    if (workspace) scrollTo(workspace, left, top);
  }
}

/** Puts a place of the workspace, in pixels, into the view's upper left corner. */
export function scrollTo(workspace: CodeWorkspace, left: number, top: number): void {
  const {contentLeft, contentTop} = workspace.getMetrics();
  workspace.scrollbar?.set(left - contentLeft, top - contentTop, true);
}
