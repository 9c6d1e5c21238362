/*
 * Connects the selected costume with the paint editor. The wrapper picks the record out of the
 * store and gets an image id for it from `PaintedCostumes`, which also receives the edits and new
 * names that come back. `ShownCostume` prepares the picture and renders the editor again only when
 * that id or one of a few other props changes. A costume that cannot be read gets a message in
 * place of the editor.
 */
import {ImageOff} from 'lucide-react';
import {memo, useEffect, useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {shallowEqual} from 'react-redux';
import {inlineSvgFonts, sanitizeSvg} from '../../../costume-image';
import {PaintEditor} from '../../../paint/loader';
import type {CustomFont} from '../../../paint/state/types';
import type {CostumeRecord} from '../../../project/records';
import {EmptyState} from '../../../ui/controls/empty-state';
import {settingsStore} from '../../base/addon-settings/settings-store';
import {addUndoOwner, isKeyForOthers} from '../../base/commands/undo';
import {pictureOfCostume} from '../../../vm/operations/media';
import type {VM} from '../../../vm/virtual-machine';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import type {StageDimensions} from '../../base/reducers/editor/custom-stage-size';
import {openFontsModal} from '../../base/reducers/modals';
import {editedTarget} from '../asset-list/edited-target';
import {useNameField} from '../asset-list/list-points';
import {ErrorBoundaryHOC} from '../../opening-and-saving/error-boundary';
import {PaintedCostumes} from './painted-costumes';

interface Props {
  selectedCostumeIndex: number;
}

/** Gives the selected costume to the paint editor and takes its edits back into the project. */
export const PaintEditorWrapper = ErrorBoundaryHOC('paint')(({selectedCostumeIndex}: Props) => {
  const vm = useVm();
  const dispatch = useAppDispatch();
  // Created once and kept while the component lives. `ShownCostume` does not compare this prop, so
  // the editor could go on using the callbacks of an earlier instance.
  const [painted] = useState(() => new PaintedCostumes(vm));
  const isRtl = useAppSelector(state => state.locales.isRtl);
  const isDark = useAppSelector(state => state.scratchGui.theme.theme.isDark());
  const stage = useAppSelector(state => state.scratchGui.customStageSize);
  const fonts = useFonts(vm);
  // An index of -1 or one past the end falls back to the last costume. Name, asset and `broken`
  // are picked singly, so that a change inside the same record is noticed too.
  const {targetId, isStage, costume, name, asset, broken} = useAppSelector(state => {
    const {id, isStage, costumes} = editedTarget(state)!;
    const shown: CostumeRecord | undefined = costumes[selectedCostumeIndex] ?? costumes.at(-1);
    return {targetId: id, isStage, costume: shown, name: shown?.name, asset: shown?.asset, broken: shown?.broken};
  }, shallowEqual);
  const nameField = useNameField('costume', name ?? '');
  const imageId = costume && asset ? painted.idOf(targetId, costume) : '';

  // Returns only below the hooks, which React needs to run in the same order in each render.
  if (broken) return <Unreadable />;

  // The id is empty when there is no costume or when its asset is absent, and then there is
  // nothing to draw on.
  if (!imageId) return null;
  return (
    <ShownCostume
      vm={vm}
      painted={painted}
      targetId={targetId}
      costume={costume!}
      imageId={imageId}
      name={nameField.text}
      isBackdrop={isStage}
      rtl={isRtl}
      theme={isDark ? 'dark' : 'light'}
      customFonts={fonts}
      stage={stage}
      onManageFonts={() => dispatch(openFontsModal())}
    />
  );
});

/** With the first stroke on the picture that stands in for it the costume would lose its own file. */
const Unreadable = () => (
  <EmptyState
    icon={ImageOff}
    title={<FormattedMessage id="zp.costumeTab.unreadable" defaultMessage="This costume cannot be read" />}
    hint={
      <FormattedMessage
        id="zp.costumeTab.unreadableHint"
        defaultMessage="Its file is missing or damaged. The project keeps it as it is; another picture stands in for it."
      />
    }
  />
);

interface ShownProps {
  vm: VM;
  painted: PaintedCostumes;
  targetId: string;
  costume: CostumeRecord;
  imageId: string;
  name: string;
  isBackdrop: boolean;
  rtl: boolean;
  theme: 'light' | 'dark';
  customFonts: CustomFont[];
  stage: StageDimensions;
  onManageFonts?: () => void;
}

/**
 * The comparison returns true to skip a render. The costume and the target are not compared, so a
 * switch between them has to show in `imageId`. `onManageFonts` is a new function each time and
 * would defeat the usual comparison.
 */
const ShownCostume = memo(
  ({vm, painted, targetId, costume, stage, ...others}: ShownProps) => (
    <PaintEditor
      {...others}
      {...pictureOf(costume, others.imageId)}
      costumeId={`${targetId}${costume.skinId}`}
      width={stage.width}
      height={stage.height}
      zoomLevelId={targetId}
      addUndoOwner={addUndoOwner}
      isOutdated={painted.isOutdated}
      onUpdateImage={painted.update}
      onUnfinishedEdit={() => vm.runtime.emitProjectChanged()}
      onUpdateName={(name: string) => painted.rename(others.imageId, name)}
      canSkew={() => settingsStore.getAddonEnabled('paint-skew')}
      hasColorPlane={() => settingsStore.getAddonEnabled('2d-color-picker')}
      pickElsewhere={event =>
        settingsStore.getAddonEnabled('pick-colors-from-stage') ? pickFromStage(vm, event) : null
      }
      isKeyForOthers={isKeyForOthers}
      fontInlineFn={(svg: string) => withFonts(vm, svg)}
      onNotLoaded={tellNotLoaded}
    />
  ),
  (before, now) => telling.every(member => before[member] === now[member])
);

/** Other changes, such as those that the paint editor makes itself, would only disturb it. */
const telling = ['imageId', 'name', 'rtl', 'theme', 'customFonts', 'stage'] as const;

/** The last drawing that was cleaned, which takes long for large ones. */
let lastCleaned = {imageId: '', raw: '', svg: ''};

function pictureOf(costume: CostumeRecord, imageId: string) {
  // While a new copy of the project comes, this one may still be shown.
  const raw = pictureOfCostume(costume) ?? '';
  // Only now: a drawing that became a bitmap has its new format with its file.
  const {dataFormat: imageFormat, rotationCenterX, rotationCenterY} = costume;
  // Both id and text have to match, as the text can change under the same id. A render for another
  // reason, such as a new theme, then reuses the cleaned drawing. Bitmaps are passed on as they
  // are.
  if (imageFormat === 'svg' && (lastCleaned.imageId !== imageId || lastCleaned.raw !== raw)) {
    lastCleaned = {imageId, raw, svg: sanitizeSvg.sanitizeSvgText(raw)};
  }
  return {image: imageFormat === 'svg' ? lastCleaned.svg : raw, imageFormat, rotationCenterX, rotationCenterY};
}

/** While the project's own stage is under the pointer. */
function pickFromStage({renderer}: VM, {target, clientX, clientY}: PointerEvent): string | null {
  // Null means that no colour was picked here, because there is no renderer or the pointer is over
  // something else.
  if (!renderer || target !== renderer.canvas) return null;
  // The pointer's position counts from the window's corner, the renderer's from that of its
  // canvas.
  const {left, top} = renderer.canvas.getBoundingClientRect();
  const {r, g, b} = renderer.extractColor(clientX - left, clientY - top, 1).color;
  // Each part needs two digits: 255, 0 and 10 give #ff000a, but without the padding they would
  // give #ff0a.
  return `#${[r, g, b].map(value => value.toString(16).padStart(2, '0')).join('')}`;
}

/**
 * A failure leaves the drawing without its embedded fonts instead of losing the edit.
 */
function withFonts(vm: VM, svg: string): string {
  try {
    return inlineSvgFonts(svg, vm.renderer?.customFonts);
  } catch (error) {
    console.warn('Font inlining failed, continuing with original SVG:', error);
    return svg;
  }
}

/**
 * Turns null into undefined for the editor's type and copies each font, so the list is a new one
 * after every read and React notices it.
 */
const readFonts = (vm: VM): CustomFont[] =>
  vm.runtime.fontManager
    .getFonts()
    .map(({data, format, ...font}) => ({...font, data: data ?? undefined, format: format ?? undefined}));

function useFonts(vm: VM): CustomFont[] {
  const {fontManager} = vm.runtime;
  const [fonts, setFonts] = useState(() => readFonts(vm));
  // Later changes arrive through the manager's event; the `void` keeps the cleanup from returning
  // what `off` gives back.
  useEffect(() => {
    const read = (): void => setFonts(readFonts(vm));
    fontManager.on('change', read);
    return () => void fontManager.off('change', read);
  }, [vm, fontManager]);
  return fonts;
}
