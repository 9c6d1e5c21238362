/*
 * Shows a button in the paint editor while something is selected there; its panel sets size,
 * position and direction by number. The panel keeps no copy of these values: each render reads
 * them from the selected items, and each edit goes back to the items through changePlace.
 * Subscriptions to the store cause the renders that show the new values.
 */
import {Move} from 'lucide-react';
import {useState} from 'react';
import {Checkbox} from '../../../../../ui/controls/checkbox';
import {useAppSelector, useVm} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {NumberRow, PanelButton} from '../../panel-button';
import panel from '../../panel.css?inline';
import {changePlace, readPlace, selectedItems, type Placed} from './selected-items';

/**
 * Three decimals, like the step of the fields: 33.33333 becomes 33.333.
 */
const rounded = (value: number): number => Math.round(1000 * value) / 1000;

const run: Userscript = ({addon, msg}) => {
  addon.tab.show(
    function Resize() {
      const hasSelection = useAppSelector(state => Boolean(state.scratchPaint.selectedItems?.length));
      return (
        hasSelection && (
          <PanelButton icon={Move} title={msg('resize')}>
            <Fields />
          </PanelButton>
        )
      );
    },
    {slot: 'paint-zoom-controls', order: 0}
  );

  function Fields() {
    const vm = useVm();
    // Edits of the selection, also by hand, are seen at once.
    useAppSelector(state => state.scratchPaint.undo);
    // Only the change counts here, not the value: it renders the fields again, and the items are
    // then taken from the drawing.
    useAppSelector(state => state.scratchPaint.selectedItems);
    const [isConstrained, setIsConstrained] = useState(true);
    const items = selectedItems();
    // The store may hold a selection of which selectedItems keeps nothing, and readPlace needs at
    // least one item.
    if (!items.length) return null;
    const place = readPlace(items, vm);
    const change = (changes: Partial<Placed>): void => changePlace(items, vm, changes);
    // 100 by 50 gives 2, so a width of 60 brings a height of 30. A flat line gives 0, and
    // spreading that adds no second size, so the one that was typed changes alone.
    const ratio = place.height > 0 && place.width > 0 ? place.width / place.height : 0;
    const row = (name: keyof Placed, onChange: (value: number) => void, more = {}) => (
      <NumberRow label={msg(name)} value={rounded(place[name])} step={0.001} onChange={onChange} {...more} />
    );
    return (
      <>
        <h3>{msg('size')}</h3>
        {row('width', width => change({width, ...(isConstrained && ratio && {height: width / ratio})}), {min: 1})}
        {row('height', height => change({height, ...(isConstrained && ratio && {width: height * ratio})}), {min: 1})}
        <label className="labelled">
          <Checkbox checked={isConstrained} onChange={() => setIsConstrained(!isConstrained)} />
          {msg('constrainProportions')}
        </label>
        <hr />
        <h3>{msg('position')}</h3>
        {row('x', x => change({x}))}
        {row('y', y => change({y}))}
        {row('direction', direction => change({direction}), {min: -180, max: 360})}
      </>
    );
  }
};

export const resources = {'userscript.js': run, 'style.css': panel};
