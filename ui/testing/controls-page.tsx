/*
 * Shows the controls on one page with made-up data, so that they can be looked at and tried by
 * hand. Nothing appears on import: showControls sets the theme, adds a place to the body and
 * renders Controls there inside the provider of translations. Controls holds all values in its own
 * state, and several controls share one value, so that moving one moves the others. The page's
 * style sheets are imported first, for their effect alone, ahead of the modules of the controls.
 */
import '../styles/page';
import {Backpack, Check, Copy, Download, Eye, EyeOff, Plus, Trash2} from 'lucide-react';
import {useState} from 'react';
import {createRoot} from 'react-dom/client';
import {IntlProvider} from 'react-intl';
import {Checkbox} from '../controls/checkbox';
import {Dial} from '../controls/dial';
import {EmptyState} from '../controls/empty-state';
import {Field} from '../controls/field';
import {SearchField} from '../controls/search-field';
import {SelectMenu} from '../controls/select-menu';
import {SettingRow, SwitchRow} from '../controls/setting-row';
import {Slider} from '../controls/slider';
import {Spinner} from '../controls/spinner';
import {ToggleButtons} from '../controls/toggle-buttons';
import {messagesOf} from '../locales/catalogue';
import {ContextMenuItem, useContextMenu} from '../menus/context-menu';
import {NotificationStack} from '../notices/notification-stack';
import {applyTheme} from '../themes/detect-theme';
import {Theme} from '../themes/theme';
import {Tile} from '../tiles/tile';

/**
 * The value is the label in lower case: 'Submarine' becomes {value: 'submarine', label:
 * 'Submarine'}. The last name is there to show how a menu copes with a label that does not fit.
 */
const targets = ['Stage', 'Submarine', 'Shell', 'A sprite with a name that is far too long for its place'].map(
  name => ({value: name.toLowerCase(), label: name})
);
/**
 * The encoding is needed for the "#" of the fill colour: bare, it would begin the fragment of the
 * URL and cut the picture off there. Encoded, it is "%23ff8c1a".
 */
const picture =
  'data:image/svg+xml;utf8,' +
  encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" width="44" height="44"><circle cx="22" cy="22" r="18" fill="#ff8c1a"/></svg>'
  );

/** Every control of the pages, to look at and to try: `showControls('dark', 'zh-cn')`. */
export function showControls(theme: 'light' | 'dark' = 'light', locale = 'en'): void {
  // Set before the first render, so that the controls do not first appear in other colours.
  applyTheme(Theme.defaults[theme]);
  // Each call adds a place and a root of its own and removes none: a second call puts another set
  // of controls, with separate state, after the first.
  const place = document.body.appendChild(document.createElement('div'));
  // The empty onError keeps reports such as a missing translation quiet. The locale reaches only
  // what the controls translate themselves; labels written out below, such as "Save", stay
  // English.
  createRoot(place).render(
    <IntlProvider locale={locale} messages={messagesOf(locale)} onError={() => {}}>
      <Controls />
    </IntlProvider>
  );
}

function Controls() {
  // Both the content of the first Name field and the name of the selected tile: typing "Shell"
  // there selects that tile, while "Shel" selects none.
  const [text, setText] = useState('Submarine');
  const [search, setSearch] = useState('cat');
  // Has to be one of the values in targets, thus in lower case. Both select menus share it and
  // change together.
  const [target, setTarget] = useState('submarine');
  // A percentage from 0 to 100, the range of the slider: 40 gives the text "40%" and a progress
  // bar filled to 40%.
  const [size, setSize] = useState(40);
  // Shared by the checkbox, the two toggle buttons and both switch rows. "Warp timer" shows the
  // opposite, so switching it on calls setIsOn(false) and switches "Interpolation" off.
  const [isOn, setIsOn] = useState(true);
  const [direction, setDirection] = useState(90);
  // The hook's result is used in two places: its trigger is spread on the Cancel button, and its
  // menu is rendered below the row of buttons. The items do nothing when clicked.
  const menu = useContextMenu(() => (
    <>
      <ContextMenuItem icon={<Copy />} onClick={() => {}}>
        duplicate
      </ContextMenuItem>
      <ContextMenuItem icon={<Download />} onClick={() => {}}>
        export
      </ContextMenuItem>
      <ContextMenuItem dangerous icon={<Trash2 />} onClick={() => {}}>
        delete
      </ContextMenuItem>
    </>
  ));
  // The columns need 3 × 340 for themselves, 2 × 32 between them and 2 × 24 around them, 1132
  // pixels in all. With its height held to the window's, the grid scrolls within itself when there
  // is more to show.
  return (
    <div
      style={{
        display: 'grid',
        gridTemplateColumns: 'repeat(3, 340px)',
        gap: 32,
        padding: 24,
        height: '100vh',
        overflow: 'auto',
        background: 'var(--surface-panel)'
      }}
    >
      <section>
        <h2 className="section">Buttons</h2>
        <div style={{display: 'flex', flexWrap: 'wrap', gap: 8}}>
          <button type="button" className="button button-primary">
            <Check size={16} />
            Save
          </button>
          <button type="button" className="button" {...menu.trigger}>
            Cancel
          </button>
          <button type="button" className="button button-quiet">
            <Plus size={16} />
            Add
          </button>
          <button type="button" className="button button-danger">
            <Trash2 size={16} />
            Delete
          </button>
          <button type="button" className="button" disabled>
            Not now
          </button>
          <button type="button" className="button" disabled>
            <Spinner small />
            Saving
          </button>
          <button type="button" className="add-button" aria-label="Add">
            <Plus size={28} />
          </button>
        </div>
        {menu.menu}
        <h2 className="section">Choices</h2>
        <div className="labelled">
          <label className="labelled">
            <Checkbox checked={isOn} onChange={() => setIsOn(!isOn)} />
            On
          </label>
          <ToggleButtons
            buttons={[
              {title: 'Show', icon: Eye, isSelected: isOn, handleClick: () => setIsOn(true)},
              {title: 'Hide', icon: EyeOff, isSelected: !isOn, handleClick: () => setIsOn(false)}
            ]}
          />
          <span className="tag">beta</span>
          <span className="tag tag-accent">new</span>
          <span className="count">12</span>
        </div>
        <h2 className="section">Tiles</h2>
        <div style={{display: 'grid', gridTemplateColumns: 'repeat(3, 76px)', gap: 12}}>
          {['Shell', 'Submarine', 'Clownfish'].map((name, index) => (
            <Tile
              key={name}
              id={name}
              index={index}
              name={name}
              picture={picture}
              dragType="SPRITE"
              onDrag={() => {}}
              selected={text === name}
              onClick={setText}
              onDeleteButtonClick={() => {}}
            />
          ))}
        </div>
      </section>
      <section>
        <h2 className="section">Fields</h2>
        <div style={{display: 'grid', gap: 8}}>
          <Field label="Name" value={text} onChange={event => setText(event.target.value)} />
          <Field label="Name" stacked value="Shell" readOnly error="This name is taken." />
          <SearchField placeholder="Search shortcuts" value={search} onChange={setSearch} />
          <SelectMenu ariaLabel="Editing data for" options={targets} value={target} onChange={setTarget} />
          <SelectMenu ariaLabel="Scope" options={targets} value={target} onChange={setTarget} />
          <Slider label="Opacity:" min={0} max={100} value={size} text={`${size}%`} onChange={setSize} />
          <div className="progress">
            <span style={{width: `${size}%`}} />
          </div>
        </div>
        <Dial direction={direction} radius={56} onChange={setDirection} />
      </section>
      <section>
        <h2 className="section">Settings</h2>
        <SwitchRow label="Interpolation" checked={isOn} onChange={setIsOn} help="Makes sprites move more smoothly." />
        <SwitchRow label="Warp timer" checked={!isOn} onChange={on => setIsOn(!on)} help="Stops endless loops." />
        <SettingRow label="Size">
          <input className="field field-number" style={{width: 64}} defaultValue="480" />
        </SettingRow>
        <EmptyState icon={Backpack} title="Backpack is empty" hint="Drag scripts, sprites, costumes or sounds here." />
      </section>
      <NotificationStack
        notifications={[
          {id: '1', type: 'info', duration: 0, message: 'Room link copied.'},
          {id: '2', type: 'error', duration: 0, message: 'The file could not be written.'}
        ]}
        onDismiss={() => {}}
      />
    </div>
  );
}
