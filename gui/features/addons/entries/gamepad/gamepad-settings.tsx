/*
 * Shows the buttons and sticks of one connected gamepad, each with a menu for what it does. The
 * mapping comes from outside and goes back whole through `onChange`; only the choice of gamepad is
 * kept here. Menus deal in strings, so `choiceOf` and `actionOf` translate button actions both
 * ways, while a stick's pair of axes is recognised by comparing its `describe` text with those of
 * `stickActions`.
 */
import {Gamepad2} from 'lucide-react';
import {useState} from 'react';
import {
  defaultMapping,
  type AxisAction,
  type ButtonAction,
  type GamepadMapping
} from '../../../../../player/gamepad/mapping';
import {EmptyState} from '../../../../../ui/controls/empty-state';
import {SelectMenu} from '../../../../../ui/controls/select-menu';
import {useEachFrame} from '../../use-each-frame';

type Texts = (key: string, values?: Record<string, unknown>) => string;

/** Gamepads that the page has seen: it sees them from their first pressed button on. */
export const connected = (): Gamepad[] => (navigator.getGamepads?.() ?? []).filter(pad => pad?.connected) as Gamepad[];

/**
 * The left side is stored in the mapping as the key, the right side is the name of its text.
 */
const named: Record<string, string> = {
  ' ': 'space',
  Enter: 'enter',
  Shift: 'shift',
  Escape: 'escape',
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'leftArrow',
  ArrowRight: 'rightArrow'
};
const signs = [...'abcdefghijklmnopqrstuvwxyz0123456789'];

/**
 * The prefix `key:` tells keys from `none` and `mousedown` in the same menu.
 */
const buttonChoices = (msg: Texts): Array<{value: string; label: string}> => [
  {value: 'none', label: msg('nothing')},
  {value: 'mousedown', label: msg('mousedown')},
  ...Object.entries(named).map(([key, text]) => ({value: `key:${key}`, label: msg(text)})),
  ...signs.map(sign => ({value: `key:${sign}`, label: sign}))
];
/**
 * A key action for `a` gives `key:a`; a button that the mapping does not cover gives `none`.
 */
const choiceOf = (action: ButtonAction | undefined): string =>
  action?.type === 'key' ? `key:${action.high}` : (action?.type ?? 'none');
/**
 * The reverse of `choiceOf`: four characters are cut off, so `key: ` with its blank gives the
 * space key.
 */
const actionOf = (choice: string): ButtonAction =>
  choice.startsWith('key:') ? {type: 'key', high: choice.slice(4)} : {type: choice as 'none' | 'mousedown'};

/** What a stick does to the sides, and up and down. */
const stickActions: Record<string, [AxisAction, AxisAction]> = {
  nothing: [{type: 'none'}, {type: 'none'}],
  arrows: [
    {type: 'key', high: 'ArrowRight', low: 'ArrowLeft'},
    {type: 'key', high: 'ArrowDown', low: 'ArrowUp'}
  ],
  letters: [
    {type: 'key', high: 'd', low: 'a'},
    {type: 'key', high: 's', low: 'w'}
  ],
  mouse: [
    {type: 'virtual_cursor', high: '+x'},
    {type: 'virtual_cursor', high: '-y'}
  ]
};
/**
 * Arrays are never equal by `===`, their texts are: `arrows` gives
 * `[["key","ArrowRight"],["key","ArrowDown"]]`.
 */
const describe = (actions: Array<AxisAction | undefined>): string =>
  JSON.stringify(actions.map(action => [action?.type ?? 'none', action && 'high' in action && action.high]));

/** The others stay, also those of buttons and sticks that only larger gamepads have. */
const withActions = <A extends {type: string}>(actions: readonly A[], at: number, changed: readonly A[]): A[] =>
  Array.from(
    {length: Math.max(actions.length, at + changed.length)},
    (_, i) => changed[i - at] ?? actions[i] ?? {type: 'none'}
  );

interface GamepadSettingsProps {
  mapping: GamepadMapping;
  msg: Texts;
  /**
   * Gets a new mapping with all buttons and axes; the one in the props stays unchanged.
   */
  onChange: (mapping: GamepadMapping) => void;
}

/** Which keys the buttons and sticks of a gamepad press in this project. */
export function GamepadSettings({mapping, msg, onChange}: GamepadSettingsProps) {
  // A place in the list of connected gamepads, not an id.
  const [chosen, choose] = useState(0);
  // Its state is read once a frame, and shown when something in it changes.
  useEachFrame(() => JSON.stringify(connected().map(pad => [pad.id, pad.buttons.map(({pressed}) => pressed)])));
  // Read again for each drawing. The hook above has to stay before the early return, as React
  // needs the same hooks every time.
  const pads = connected();
  // When the chosen gamepad is unplugged, the first one takes its place; with none left, the hint
  // to connect one is shown.
  const pad = pads[chosen] ?? pads[0];
  if (!pad) {
    return (
      <div className="kq-gamepad-none">
        <EmptyState icon={Gamepad2} title={msg('none')} hint={msg('connect')} />
      </div>
    );
  }
  const choices = buttonChoices(msg);
  // Two axes make a stick: four give sticks 0 and 1, and a fifth axis without a partner is left
  // out.
  const sticks = Array.from({length: Math.floor(pad.axes.length / 2)}, (_, i) => i);
  const stickChoices = Object.keys(stickActions).map(value => ({value, label: msg(value)}));
  return (
    <div className="kq-gamepad">
      <SelectMenu
        ariaLabel={msg('gamepad')}
        options={pads.map(({id}, i) => ({value: String(i), label: id}))}
        value={String(pads.indexOf(pad))}
        onChange={value => choose(Number(value))}
      />
      <div className="kq-gamepad-lists">
        <h3 className="section">{msg('buttons')}</h3>
        <div className="kq-gamepad-grid">
          {pad.buttons.map(({pressed}, i) => {
            // Counted from 1 for the user, from 0 in the mapping.
            const label = msg('button', {number: i + 1});
            return (
              <div key={i} className="labelled" data-is-pressed={pressed}>
                <span>{label}</span>
                <SelectMenu
                  ariaLabel={label}
                  options={choices}
                  value={choiceOf(mapping.buttons[i])}
                  onChange={choice =>
                    onChange({...mapping, buttons: withActions(mapping.buttons, i, [actionOf(choice)])})
                  }
                />
              </div>
            );
          })}
        </div>
        {sticks.length > 0 && <h3 className="section">{msg('sticks')}</h3>}
        <div className="kq-gamepad-grid">
          {sticks.map(i => {
            // Stick 0 is the left one, 1 the right one, and 2 is shown with the number 3.
            const label = i < 2 ? msg(i ? 'right' : 'left') : msg('stick', {number: i + 1});
            // For stick 1 these are axes 2 and 3. A change starts at the same `2 * i`, where
            // `withActions` replaces two entries. A pair that matches no choice leaves the value
            // empty, so the placeholder appears.
            const now = describe(mapping.axes.slice(2 * i, 2 * i + 2));
            return (
              <div key={i} className="labelled">
                <span>{label}</span>
                <SelectMenu
                  ariaLabel={label}
                  options={stickChoices}
                  value={Object.keys(stickActions).find(name => describe(stickActions[name]) === now) ?? ''}
                  placeholder={msg('own')}
                  onChange={choice =>
                    onChange({...mapping, axes: withActions(mapping.axes, 2 * i, stickActions[choice])})
                  }
                />
              </div>
            );
          })}
        </div>
      </div>
      <footer>
        <p className="hint">{msg('hint')}</p>
        <button type="button" className="button" onClick={() => onChange(defaultMapping())}>
          {msg('reset')}
        </button>
      </footer>
    </div>
  );
}
