/*
 * Lets a dragged selection in the costume editor jump to the page and to other objects, and draws
 * guide lines where it does. While the addon is on, `place` answers for every step of a drag: it
 * gathers the boxes of the unselected items, has findTargets and snap work out the correction, and
 * returns the corrected movement. The panel edits a copy of the options, which an effect writes
 * back to `state`, where `place` reads them. Guides last until the next step, the release of the
 * pointer or the end of the addon.
 */
import {Magnet} from 'lucide-react';
import {useEffect, useState} from 'react';
import {paintPoints} from '../../../../../paint/points';
import {Checkbox} from '../../../../../ui/controls/checkbox';
import type {Userscript} from '../../api';
import {NumberRow, PanelButton} from '../../panel-button';
import panel from '../../panel.css?inline';
import {findTargets, snap, switches, type Switches} from './snap';

/** The switches as the panel shows them. */
const groups: Array<[title: string, rows: Array<[name: keyof Switches, label: string]>]> = [
  [
    'page',
    [
      ['pageCenter', 'center'],
      ['pageAxes', 'axes'],
      ['pageEdges', 'edges'],
      ['pageCorners', 'corners']
    ]
  ],
  [
    'objects',
    [
      ['objectEdges', 'edges'],
      ['objectCenters', 'centers'],
      ['objectMidlines', 'midlines'],
      ['objectCorners', 'corners']
    ]
  ],
  [
    'box',
    [
      ['boxCenter', 'center'],
      ['boxCorners', 'corners'],
      ['boxEdgeMids', 'midpoints']
    ]
  ]
];

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  // Read from the settings once; later changes come from the panel. It also outlives the panel
  // component, which starts from it when mounted again.
  let state = {
    isOn: addon.settings.get('enable-default') as boolean,
    threshold: addon.settings.get('threshold') as number,
    on: Object.fromEntries(switches.map(name => [name, addon.settings.get(name)])) as Switches
  };
  let guides: paper.Item[] = [];
  const removeGuides = (): void => {
    for (const guide of guides) guide.remove();
    guides = [];
  };

  // `dragged` is the movement so far, and the result is the movement to use instead. Null means
  // that snapping is switched off.
  function place(area: paper.Rectangle, dragged: paper.Point): paper.Point | null {
    removeGuides();
    if (!state.isOn) return null;
    const {Path, Point, Color, project, view} = window.paintGraphics!;
    // The drawing has two units for one stage unit, so a stage of 480 by 360 gives a page of 960
    // by 720.
    const page = {left: 0, top: 0, right: 2 * vm.runtime.stageWidth, bottom: 2 * vm.runtime.stageHeight};
    const painting = project.layers.find(({data}) => data.isPaintingLayer)!;
    // What is selected moves along and would snap to itself. Only direct children of the layer
    // count, so a group gives one box for all that is in it.
    const others = painting.children.filter(
      item => !item.selected && !item.clipMask && !item.guide && !hasSelected(item)
    );
    // Moving the centre changes the rectangle, so this is done on a copy and the caller's `area`
    // stays as it was.
    const moved = area.clone();
    moved.center = area.center.add(dragged);
    const targets = findTargets(
      page,
      others.map(item => item.bounds),
      state.on
    );
    // The threshold is in screen pixels. Divided by the zoom it is in drawing units: 10 at a zoom
    // of 2 reaches 5 units, which looks as far as 10 units at a zoom of 1.
    const {dx, dy, x, y} = snap(moved, targets, state.on, state.threshold / view.zoom);
    const line = (from: [number, number], to: [number, number]): void => {
      // Not inserted on creation, as Paper would put it into the active layer; it belongs in the
      // guide layer.
      const guide = new Path.Line({from, to, insert: false} as any);
      guide.strokeColor = new Color(addon.settings.get('guide-color'));
      // One pixel of the screen.
      guide.strokeWidth = 1 / view.zoom;
      guide.data.isHelperItem = true;
      // Keeps the mouse from hitting the guide.
      guide.locked = true;
      project.layers.find(({data}) => data.isGuideLayer)!.addChild(guide);
      guides.push(guide);
    };
    const {left, right, top, bottom} = view.bounds;
    // Drawn across the visible part of the drawing, on the line or through the point that was
    // snapped to.
    if (x !== null) line([x, top], [x, bottom]);
    if (y !== null) line([left, y], [right, y]);
    return dragged.add(new Point(dx, dy));
  }

  addon.self.whileOn(() => {
    const end = paintPoints.placeSelection.instead((_, {area, dragged}) => place(area, dragged));
    // Listens in the capture phase, so the guides also go when an element below stops the event.
    document.addEventListener('pointerup', removeGuides, true);
    return () => {
      end();
      document.removeEventListener('pointerup', removeGuides, true);
      removeGuides();
    };
  });
  addon.tab.show(
    function Snapping() {
      const [now, set] = useState(state);
      // `place` runs outside React and cannot see the component's state, so each change is copied
      // out after rendering.
      useEffect(() => {
        state = now;
      }, [now]);
      return (
        <PanelButton icon={Magnet} title={msg('title')} isOn={now.isOn}>
          <label className="labelled">
            <Checkbox checked={now.isOn} onChange={() => set({...now, isOn: !now.isOn})} />
            {msg('on')}
          </label>
          <hr />
          {groups.map(([title, rows]) => (
            <fieldset key={title} disabled={!now.isOn}>
              <legend>{msg(title)}</legend>
              <div className="kq-panel-grid">
                {rows.map(([name, label]) => (
                  <label key={name} className="labelled">
                    <Checkbox
                      checked={now.on[name]}
                      onChange={() => set({...now, on: {...now.on, [name]: !now.on[name]}})}
                    />
                    {msg(label)}
                  </label>
                ))}
              </div>
            </fieldset>
          ))}
          <hr />
          <NumberRow
            label={msg('threshold')}
            value={now.threshold}
            min={4}
            max={100}
            onChange={threshold => set({...now, threshold})}
          />
        </PanelButton>
      );
    },
    {slot: 'paint-zoom-controls', order: 2}
  );
};

/** A group of which something is selected moves as a whole. */
const hasSelected = (item: paper.Item): boolean =>
  (item.children ?? []).some(child => child.selected || hasSelected(child));

export const resources = {'userscript.js': run, 'userstyle.css': panel};
