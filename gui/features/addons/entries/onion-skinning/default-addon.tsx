/*
 * Adds a button with a panel to the zoom controls of the costume editor and keeps faint pictures
 * of neighbouring costumes in the drawing. The panel changes one Skinning object, and an effect
 * passes it to showSkins whenever it, the opened costume or the pictures change. The cleanup of
 * that effect takes the old skins away first. What has to last longer than the component, the
 * chosen options and the id of the opened image, is held by the enclosing function.
 */
import {Layers} from 'lucide-react';
import {useEffect, useState} from 'react';
import {shallowEqual} from 'react-redux';
import {paintPoints} from '../../../../../paint/points';
import type {CostumeRecord} from '../../../../../project/records';
import {Checkbox} from '../../../../../ui/controls/checkbox';
import {editedTarget} from '../../../../panes/asset-list/edited-target';
import {isPaintedAs} from '../../../../panes/costumes/painted-costumes';
import {useAppSelector, useVm, type AppState} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {NumberRow, PanelButton} from '../../panel-button';
import panel from '../../panel.css?inline';
import {removeSkins, showSkins, type Skinning} from './skins';

/**
 * Empty while no target is edited, so the selectors below need no check of their own.
 */
const costumesOf = (state: AppState): CostumeRecord[] => editedTarget(state)?.costumes ?? [];

const run: Userscript = ({addon, msg, console}) => {
  const setting = addon.settings.get;
  /** Outlives the costume editor, which is gone while code is shown. */
  let kept: Skinning = {
    isOn: setting('default'),
    previous: setting('previous'),
    next: setting('next'),
    opacity: setting('opacity'),
    opacityStep: setting('opacityStep'),
    layering: setting('layering'),
    mode: setting('mode'),
    beforeTint: setting('beforeTint'),
    afterTint: setting('afterTint')
  };
  // A plain variable, so setting it renders nothing by itself; the counter `opened` sees to that.
  let drawn = '';
  addon.self.whileOn(() => paintPoints.costumeOpened.after((_, imageId) => void (drawn = imageId)));
  addon.tab.show(
    function Onion() {
      const vm = useVm();
      // Starts from what was kept, so a reopened costume editor has the options last chosen, not
      // those of the settings.
      const [skinning, set] = useState(kept);
      // Stores the new options in both places at once: `set` renders the panel, `kept` serves the
      // next mount. The number rows also pass isOn, so changing a number shows the skins, while
      // layering, mode and tints leave the switch as it is.
      const change = (changes: Partial<Skinning>): void => set((kept = {...skinning, ...changes}));
      const [opened, setOpened] = useState(0);
      // The new count renders the component, and with that the selector for `index` reads `drawn`
      // again.
      useEffect(() => paintPoints.costumeOpened.after(() => setOpened(count => count + 1)), []);
      // While a project runs the records are new with every frame, but not what they show.
      const pictures = useAppSelector(state => costumesOf(state).map(({asset}) => asset), shallowEqual);
      // A running project may wear another one than is drawn on.
      const index: number = useAppSelector(state => {
        const target = editedTarget(state);
        // The callback runs only if there are costumes, and those come from a target, so `target!`
        // holds here.
        const shown = costumesOf(state).findIndex(costume => isPaintedAs(drawn, target!.id, costume));
        // Without a match the costume being worn counts as the shown one, or the first if there is
        // no target.
        return shown < 0 ? (target?.currentCostume ?? 0) : shown;
      });
      // `opened` is not read in the effect but is in its list, so that opening a costume draws the
      // skins again even when index and pictures stay the same.
      useEffect(() => {
        // Nothing to remove here: the cleanup of the run before has done it.
        if (!skinning.isOn) return undefined;
        // Each run has its own flag. Pictures are decoded asynchronously, so a run may finish
        // after the next has begun; its flag is false by then and showSkins stops before it
        // touches the layers.
        let isWanted = true;
        showSkins(vm, index, skinning, () => isWanted).catch(error => console.error(error));
        return () => {
          isWanted = false;
          removeSkins();
        };
      }, [vm, skinning, opened, index, pictures]);
      return (
        <PanelButton icon={Layers} title={msg('title')} isOn={skinning.isOn}>
          <label className="labelled">
            <Checkbox checked={skinning.isOn} onChange={() => change({isOn: !skinning.isOn})} />
            {msg('show')}
          </label>
          <hr />
          {(['previous', 'next', 'opacity', 'opacityStep'] as const).map(name => (
            <NumberRow
              key={name}
              label={msg(name)}
              value={skinning[name]}
              min={0}
              max={100}
              onChange={value => change({[name]: value, isOn: true})}
            />
          ))}
          <hr />
          <Choice
            label={msg('layering')}
            options={['front', 'behind']}
            value={skinning.layering}
            onChange={layering => change({layering: layering as Skinning['layering']})}
          />
          <Choice
            label={msg('mode')}
            options={['merge', 'tint']}
            value={skinning.mode}
            onChange={mode => change({mode: mode as Skinning['mode']})}
          />
          {skinning.mode === 'tint' && (
            <div className="labelled kq-panel-row">
              <span>{msg('tints')}</span>
              {(['beforeTint', 'afterTint'] as const).map(name => (
                <input
                  key={name}
                  type="color"
                  aria-label={msg(name)}
                  value={skinning[name]}
                  onChange={event => change({[name]: event.target.value})}
                />
              ))}
            </div>
          )}
        </PanelButton>
      );
    },
    {slot: 'paint-zoom-controls', order: 1}
  );

  function Choice(props: {label: string; options: string[]; value: string; onChange: (value: string) => void}) {
    const {label, options, value, onChange} = props;
    return (
      <div className="labelled kq-panel-row">
        <span>{label}</span>
        <span className="toggles is-text" role="group" aria-label={label}>
          {options.map(option => (
            <button key={option} type="button" aria-pressed={option === value} onClick={() => onChange(option)}>
              {msg(option)}
            </button>
          ))}
        </span>
      </div>
    );
  }
};

export const resources = {'userscript.js': run, 'style.css': panel};
