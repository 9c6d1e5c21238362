/*
 * Adds two arrow buttons to the text editor of a part in a custom block's declaration, which move
 * that part by click or by Alt with an arrow key. Opening the editor records the index of the part
 * in `edited`, and each move updates it. The hook that places new parts reads the same index, so
 * that they can go behind the part edited last.
 */
import type {DeclarationBlock} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import style from './arrows.css?inline';

const arrow = (path: string): string =>
  `<svg width="14" height="14" viewBox="0 0 14 14" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"><path d="${path}"/></svg>`;
const steps = [
  {step: -1, key: 'ArrowLeft', text: 'left', picture: arrow('M9 2 4 7l5 5')},
  {step: 1, key: 'ArrowRight', text: 'right', picture: arrow('M5 2l5 5-5 5')}
];

const run: Userscript = async ({addon, msg}) => {
  const {points, WidgetDiv} = await addon.tab.traps.getBlockly();
  /** Of the label or input that was edited last. */
  let edited = -1;
  // With three parts and `edited` at 0, a new part gets place 1. The cap matters when the index
  // comes from a longer declaration than this one.
  addon.self.whileOn(() =>
    points.newPartPlace.instead((goOn, declaration) =>
      addon.settings.get('InsertInputsAfter') && edited >= 0
        ? Math.min(edited + 1, declaration.inputList.length)
        : goOn(declaration)
    )
  );
  addon.self.whileOn(() =>
    points.fieldEditor.after((_, field) => {
      const declaration = field.getSourceBlock()?.getRootBlock() as DeclarationBlock | undefined;
      // Fields of other blocks pass through the same hook and get no buttons.
      if (declaration?.type !== 'procedures_declaration') return;
      edited = declaration.partOf(field);
      const box = WidgetDiv.getDiv()!;
      const buttons = steps.map(({step, text, picture}) => {
        const button = document.createElement('button');
        Object.assign(button, {type: 'button', className: 'kq-move-input', title: msg(text), innerHTML: picture});
        button.dataset.step = String(step);
        // The text stays open.
        button.addEventListener('pointerdown', event => event.preventDefault());
        button.addEventListener('click', () => {
          move(step);
          // At either end the clicked button has just been disabled and is no use for the
          // keyboard, so the text gets the focus.
          if (button.disabled) box.querySelector('input')?.focus();
        });
        return button;
      });
      const update = (): void => {
        buttons[0].disabled = edited === 0;
        buttons[1].disabled = edited === declaration.inputList.length - 1;
      };
      const move = (step: number): void => {
        const to = edited + step;
        // The shortcut also comes here at the ends, where a disabled button stops only clicks.
        if (to < 0 || to >= declaration.inputList.length) return;
        declaration.movePart(edited, to);
        edited = to;
        update();
      };
      update();
      box.append(...buttons);
      box.querySelector('input')?.addEventListener('keydown', event => {
        // Without Alt this is false, and with another key undefined; both leave the key to the
        // text.
        const step = event.altKey && steps.find(({key}) => key === event.key)?.step;
        if (!step) return;
        event.preventDefault();
        move(step);
      });
    })
  );
};

export const resources = {'userscript.js': run, 'arrows.css': style};
