/*
 * Sizes the renderer's canvas, connects the pointer to it and passes both the canvas and the page
 * state on to the view. The size is computed on each render from the mode, the custom stage size
 * and the room; layout effects then bring the renderer and the pointer into line with it. The
 * StagePointer lives as long as the VM and the renderer stay the same, and reads changing options
 * through a getter. Colors it finds come back as local state or as a dispatched action.
 */
import {useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState, type MouseEvent} from 'react';
import type {StageDisplaySize} from '../../base/screen-sizes';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {deactivateColorPicker} from '../../base/reducers/editor/color-picker';
import {computeStageDimensions} from './stage-dimensions';
import {StagePointer, type ColorInfo} from '../../../player/stage-pointer';
import {StageComponent} from './stage-view';

interface StageProps {
  vm: VM;
  stageSize: StageDisplaySize;
  stageContainerWidth?: number;
  stageMaxHeight?: number;
  question: string | null;
  onQuestionAnswered: (answer: string) => void;
}

/** The running project on the page, at its size, with everything that the pointer does there. */
export function Stage({vm, stageSize, stageContainerWidth, stageMaxHeight, question, onQuestionAnswered}: StageProps) {
  const dispatch = useAppDispatch();
  const custom = useAppSelector(state => state.scratchGui.customStageSize);
  const mode = useAppSelector(state => state.scratchGui.mode);
  const isColorPicking = useAppSelector(state => state.scratchGui.colorPicker.active);
  const isStarted = useAppSelector(state => state.scratchGui.vmStatus.started);
  const micIndicator = useAppSelector(state => state.scratchGui.micIndicator);
  // In full screen the stage follows the window.
  useAppSelector(state => state.scratchGui.zp.dimensions);
  const [colorInfo, setColorInfo] = useState<ColorInfo | null>(null);
  const picture = useRef<HTMLCanvasElement>(null);
  const pointer = useRef<StagePointer | null>(null);

  // Relies on the renderer having been prepared before this component mounts, as StageWrapper
  // does.
  const renderer = vm.renderer!;
  // An embedded player fills its window just as full screen does, so both share one way of
  // computing the size.
  const isFullScreen = mode.isFullScreen || mode.isEmbedded;
  const useEditorDragStyle = !mode.isFullScreen && !mode.isPlayerOnly;
  const {width, height, scale} = computeStageDimensions(
    stageSize,
    custom,
    isFullScreen,
    stageContainerWidth,
    stageMaxHeight
  );
  // Keeps the same object while no number changes, so that the view gets an identical prop.
  const dimensions = useMemo(
    () => ({width, height, scale, widthDefault: custom.width, heightDefault: custom.height}),
    [width, height, scale, custom]
  );

  const onDeactivateColorPicker = useCallback((color?: string) => dispatch(deactivateColorPicker(color)), [dispatch]);
  // The pointer asks for these values when it needs them. A change of mode or color picking
  // therefore does not tear it down and build it anew.
  const latest = useLatest({
    useEditorDragStyle,
    isColorPicking,
    onLoupe: setColorInfo,
    onColor: onDeactivateColorPicker,
    isSelectable: !isFullScreen && !mode.isPlayerOnly
  });

  // Must stand before the effect that resizes: effects of a component run in the order of their
  // declaration, and that one already uses pointer.current. The picture canvas is mounted by then,
  // too.
  useLayoutEffect(() => {
    const created = new StagePointer(vm, renderer.canvas, picture.current!, () => latest.current);
    pointer.current = created;
    return () => created.dispose();
  }, [vm, renderer, latest]);

  // Measuring follows resizing, or the pointer would work with the old size. The full screen flag
  // is a dependency because the canvas can move on the page while its size stays the same.
  useLayoutEffect(() => {
    renderer.resize(width, height);
    pointer.current!.measure();
  }, [renderer, width, height, isFullScreen]);

  // The origin lies in the middle of the stage: 480 by 360 becomes -240 to 240 and -180 to 180.
  // Renderer and VM have to be told the same size.
  useChange(custom, ({width: w, height: h}) => {
    renderer.setStageSize(-w / 2, w / 2, -h / 2, h / 2);
    vm.setStageSize(w, h);
  });

  // What watchColor returns serves as the cleanup, so watching ends when picking does.
  useEffect(() => (isColorPicking ? pointer.current!.watchColor() : undefined), [isColorPicking]);

  const select = useCallback(
    (event: MouseEvent) => {
      // Monitors and questions take double clicks, too.
      const isOnSprites = event.target === renderer.canvas && latest.current.isSelectable;
      const sprite = isOnSprites && pointer.current!.pickSprite(event.nativeEvent);
      if (sprite) vm.setEditingTarget(sprite.id);
    },
    [vm, renderer, latest]
  );

  return (
    <StageComponent
      renderer={renderer}
      dimensions={dimensions}
      dragRef={picture}
      colorInfo={colorInfo}
      question={question}
      isColorPicking={isColorPicking}
      isFullScreen={isFullScreen}
      isStarted={isStarted}
      micIndicator={micIndicator}
      useEditorDragStyle={useEditorDragStyle}
      onDoubleClick={select}
      onQuestionAnswered={onQuestionAnswered}
      onDeactivateColorPicker={onDeactivateColorPicker}
    />
  );
}
