/*
 * Adds a text box for a hex code to the colour panel of a block's colour field. The box and the
 * field are kept in step both ways: valid digits are put into the field, and input elsewhere in
 * the panel is written back to the box.
 */
import type {Userscript} from '../../api';
import style from './style.css?inline';

/** The paint editor has this field by itself. */
const run: Userscript = async ({addon, msg}) => {
  const {points, FieldColourSlider, DropDownDiv} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.fieldEditor.after((_, field) => {
      const panel = DropDownDiv.getContentDiv().querySelector('.blocklyColourPanel');
      // The hook runs for other kinds of field editors too, which are left alone.
      if (!panel || !(field instanceof FieldColourSlider)) return;
      const code = document.createElement('input');
      Object.assign(code, {
        type: 'text',
        maxLength: 7,
        pattern: '#?[0-9A-Fa-f]{6}|#?[0-9A-Fa-f]{3}',
        spellcheck: false
      });
      const show = (): void => {
        code.value = String(field.getValue());
      };
      // Three digits may be on their way to six.
      const take = (shortest: number): void => {
        // The hash is optional while typing and is put back for the field. An empty box passes the
        // pattern check, so the length test is what stops it.
        const digits = code.value.replace('#', '');
        if (code.validity.valid && digits.length >= shortest) field.setValue(`#${digits}`);
      };
      code.addEventListener('input', event => {
        // Otherwise the panel's own input listener below would call show and overwrite a
        // half-typed code.
        event.stopPropagation();
        take(6);
      });
      // On leaving the box, abc is accepted as #abc. Then show replaces the text with the field's
      // value, which also discards an invalid code.
      code.addEventListener('change', () => {
        take(3);
        show();
      });
      code.addEventListener('keydown', event => {
        event.stopPropagation();
        // Losing the focus fires the change event, so Enter takes the code by the same path.
        if (event.key === 'Enter') code.blur();
        if (event.key === 'Escape') DropDownDiv.hideIfOwner(field, true);
      });
      panel.addEventListener('input', show);
      const label = document.createElement('label');
      label.className = 'blocklyColourRow kq-color-code';
      label.append(msg('hex'), code);
      [...panel.querySelectorAll('.blocklyColourRow')].at(-1)!.after(label);
      show();
      // The new row makes the panel taller after it was already placed.
      DropDownDiv.repositionForWindowResize();
    })
  );
};

export const resources = {'userscript.js': run, 'style.css': style};
