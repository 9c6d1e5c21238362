import type {CodeBlock} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import style from './userstyle.css?inline';

const delays: Record<string, number> = {none: 0, short: 300, long: 700};
/** From the pointer, or from what it is over. */
const GAP = 14;

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  const {get} = addon.settings;

  /** Of a custom block's definition, which may not be drawn yet. */
  const definitionComment = (call: CodeBlock): string | undefined => {
    const target = vm.editingTarget;
    const definition = target?.blocks.getProcedureDefinition(call.getProcCode?.() ?? '');
    const comment = definition && target!.blocks.getBlock(definition)?.comment;
    return comment ? target!.comments[comment]?.text : undefined;
  };

  return addon.tab.whileCodeArea(workspace => {
    const box = document.body.appendChild(document.createElement('div'));
    box.className = 'kq-comment-preview';
    let shown: string | null = null;
    let timer = 0;

    const textOf = (id: string, element: Element): string | undefined => {
      if (element.matches('.blocklyComment')) {
        const comment = workspace.getCommentById(id);
        return get('hover-view') && comment?.isMinimized() ? comment.getText() : undefined;
      }
      const block = workspace.getBlockById(id) as CodeBlock | null;
      const own = get('hover-view-block') ? block?.comment?.getText() : undefined;
      if (own || block?.type !== 'procedures_call' || !get('hover-view-procedure')) return own;
      return definitionComment(block);
    };
    const place = (x: number, y: number): void => {
      const {offsetWidth: width, offsetHeight: height} = box;
      const left = x + GAP + width > innerWidth ? x - GAP - width : x + GAP;
      const top = Math.min(y + GAP, innerHeight - height - GAP);
      box.style.translate = `${Math.max(0, left)}px ${Math.max(0, top)}px`;
    };
    const hide = (): void => {
      clearTimeout(timer);
      shown = null;
      box.classList.remove('kq-shown');
    };
    const follow = (event: PointerEvent): void => {
      // A comment that a block holds is shown for that block alone, not for those inside it.
      let element = (event.target as Element).closest('[data-id]');
      while (element?.matches('.blocklyShadow')) element = element.parentElement!.closest('[data-id]');
      const id = element?.getAttribute('data-id');
      if (!element || !id || event.buttons) return hide();
      if (id === shown) {
        if (get('follow-mouse')) place(event.clientX, event.clientY);
        return;
      }
      hide();
      shown = id;
      const text = textOf(id, element)?.trim();
      if (!text) return;
      const {right, top} = (element.querySelector('.blocklyPath') ?? element).getBoundingClientRect();
      timer = window.setTimeout(() => {
        box.textContent = text;
        box.classList.toggle('kq-solid', get('reduce-transparency'));
        box.classList.toggle('kq-still', get('reduce-animation'));
        if (get('follow-mouse')) place(event.clientX, event.clientY);
        else place(right, top - GAP);
        box.classList.add('kq-shown');
      }, delays[get('delay')]);
    };
    const area = workspace.getInjectionDiv();
    const until = new AbortController();
    const {signal} = until;
    area.addEventListener('pointermove', follow as EventListener, {signal, capture: true});
    area.addEventListener('pointerdown', hide, {signal, capture: true});
    area.addEventListener('wheel', hide, {signal, capture: true, passive: true});
    area.addEventListener('pointerleave', hide, {signal});
    document.addEventListener('keydown', hide, {signal, capture: true});
    return () => {
      hide();
      box.remove();
      until.abort();
    };
  });
};

export const resources = {'userscript.js': run, 'userstyle.css': style};
