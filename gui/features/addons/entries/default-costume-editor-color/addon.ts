/*
 * Gives the costume editor's tools the colours and outline width from the settings, or those used
 * last when `persistence` is on. `follow` watches the store: colour changes go to `remember`,
 * which updates `known`, and a change of mode leads to `startTool`, which dispatches corrections
 * after the tool has set its own colours. `apply` and `applySize` compare with the present state
 * first, so equal values cause no action.
 */
import * as actions from '../../../../../paint/state/actions';
import {MIXED, type ColorState, type PaintState} from '../../../../../paint/state/types';
import type {Userscript} from '../../api';
import {normalColor, toolColors} from './tools';

interface Style {
  fill: ColorState;
  stroke: ColorState;
  strokeSize: number;
}

/**
 * Lets `apply` pick the action creators by kind, so that fill and stroke share one path.
 */
const change = {
  fill: {
    primary: actions.changeFillColor,
    secondary: actions.changeFillColor2,
    gradientType: actions.changeFillGradientType
  },
  stroke: {
    primary: actions.changeStrokeColor,
    secondary: actions.changeStrokeColor2,
    gradientType: actions.changeStrokeGradientType
  }
};
/** What the costume editor gives to a tool that had no colour. */
const EDITORS_FILL = '#9966FF';
const EDITORS_STROKE = '#000000';
/**
 * Null and MIXED name no single colour: they are not remembered, and a tool that had them counts
 * as one without a colour.
 */
const isUsable = (color: string | null): boolean => color !== null && color !== MIXED;
const normal = (color: string | null): string | null => (color === MIXED ? color : normalColor(color));

const run: Userscript = async ({addon, console}) => {
  const {redux} = addon.tab;
  const setting = addon.settings.get;
  const paint = (): PaintState => redux.state.scratchPaint;
  const chosen = (): Style => {
    const plain = (color: string): ColorState => ({primary: normal(color), secondary: null, gradientType: 'SOLID'});
    return {fill: plain(setting('fill')), stroke: plain(setting('stroke')), strokeSize: setting('strokeSize')};
  };
  await addon.tab.traps.getPaper();
  redux.initialize();
  let known = chosen();
  // True from a change of mode until its microtask. Colours that change in between are the tool's
  // doing and must not overwrite `known`.
  let isSwitching = false;

  function apply(kind: 'fill' | 'stroke', {primary, secondary, gradientType}: ColorState): void {
    const now = paint().color[`${kind}Color`];
    const {[kind]: to} = change;
    if (normal(primary) !== now.primary) redux.dispatch(to.primary(normal(primary)));
    // Tools without gradients take the primary colour alone.
    if (!toolColors[paint().mode]?.supportsGradient) return;
    if (normal(secondary) !== now.secondary) redux.dispatch(to.secondary(normal(secondary)));
    if (gradientType !== now.gradientType) redux.dispatch(to.gradientType(gradientType));
  }
  // With `needsLine` a size of 0 becomes 1, since a line without width could not be seen; 4 stays
  // 4.
  function applySize(size: number, needsLine = false): void {
    const wanted = needsLine ? Math.max(1, size) : size;
    if (wanted !== paint().color.strokeWidth) redux.dispatch(actions.changeStrokeWidth(wanted));
  }

  // Compares by identity, which tells a replaced colour from an untouched one. A width that is no
  // number leaves the last known size.
  function remember({fillColor, strokeColor, strokeWidth}: PaintState['color'], before: PaintState['color']): void {
    if (fillColor !== before.fillColor && isUsable(fillColor.primary)) known = {...known, fill: fillColor};
    if (strokeColor !== before.strokeColor && isUsable(strokeColor.primary)) known = {...known, stroke: strokeColor};
    if (typeof strokeWidth === 'number') known = {...known, strokeSize: strokeWidth};
  }
  function startTool(before: PaintState['color']): void {
    const {mode, color} = paint();
    const tool = toolColors[mode];
    if (setting('persistence')) {
      if (!tool) return console.warn('unknown tool', mode);
      if (tool.resetsFill) apply('fill', known.fill);
      if (!tool.resetsStroke) return;
      applySize(known.strokeSize, tool.requiresNonZeroStrokeWidth);
      return apply('stroke', known.stroke);
    }
    const {fill, stroke, strokeSize} = chosen();
    // Steps in where the old colour was unusable and the editor has just filled in its default.
    // With '#FF0000' before the switch, nothing is changed.
    if (!isUsable(before.fillColor.primary) && color.fillColor.primary === EDITORS_FILL) apply('fill', fill);
    if (isUsable(before.strokeColor.primary) || color.strokeColor.primary !== EDITORS_STROKE) return;
    applySize(strokeSize, true);
    apply('stroke', stroke);
  }

  const follow = ({detail: {action, prev, next}}: CustomEvent): void => {
    const [before, after] = [prev.scratchPaint?.color, next.scratchPaint?.color];
    if (!before || !after) return;
    if (action.type !== 'scratch-paint/modes/CHANGE_MODE') {
      if (setting('persistence') && !isSwitching && before !== after) remember(after, before);
      return;
    }
    isSwitching = true;
    // The tool has taken its own colours by then.
    queueMicrotask(() => {
      isSwitching = false;
      startTool(before);
    });
  };
  // With persistence off the settings decide, so `known` follows them; with it on, a new default
  // does not displace the remembered colours.
  addon.settings.follow(() => {
    if (!setting('persistence')) known = chosen();
  });
  // `known` is applied before listening starts, so these first dispatches are not taken for
  // changes to remember.
  addon.self.whileOn(() => {
    apply('fill', known.fill);
    apply('stroke', known.stroke);
    applySize(known.strokeSize);
    redux.addEventListener('statechanged', follow);
    return () => redux.removeEventListener('statechanged', follow);
  });
};

export const resources = {'userscript.js': run};
