/*
 * Shows a spinner until the block library is there, then builds one workspace inside a container
 * element and keeps it for as long as the tab is mounted with the same VM and store. React state
 * and the workspace are separate worlds: effects pass later changes of theme, language, visibility
 * and toolbox on to the workspace. In the other direction, the installed hooks put a prompt
 * request into state, a dialog is drawn from it, and the answer goes to the request's callback.
 */
import {useEffect, useLayoutEffect, useRef, useState} from 'react';
import {useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {classes} from '../../../ui/styles/classes';
import {DragType} from '../../base/drag-type';
import {guiLog} from '../../../ui/desktop/gui-log';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import type {Theme} from '../../../ui/themes/theme';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {VM} from '../../../vm/virtual-machine';
import {addonText} from '../../base/addon-settings/addon-texts';
import {useAddonEnabled} from '../../base/addon-settings/use-addon-enabled';
import {useAppDispatch, useAppSelector, type AppState} from '../../base/reducers/app-state';
import {deactivateCustomProcedures} from '../../base/reducers/editor/custom-procedures';
import {DropAreaHOC} from '../../base/drop-area';
import {Spinner} from '../../../ui/controls/spinner';
import {BlocksWorkspace} from './blocks-workspace';
import {CustomProcedures} from './dialogs/custom-procedures';
import {dropScript} from './drop-script';
import {installHooks, type PromptRequest} from './editor-hooks';
import {PaletteFooter} from './palette-footer';
import {PaletteEdge} from './palette-edge';
import {VariablePrompt} from './dialogs/variable-prompt';
import styles from './blocks.module.css';

export interface BlocksProps {
  vm: VM;
  theme: Theme;
  isVisible: boolean;
  canUseCloud: boolean;
}

/** The code tab: palette and workspace, once the block editor has loaded. */
export function Blocks(props: BlocksProps) {
  return useLibrary() ? (
    <BlocksArea {...props} />
  ) : (
    <div className={styles.loading}>
      <Spinner />
    </div>
  );
}

/** No `lazy`: React shows what has replaced a spinner only after a pause, and this is what everybody waits for. */
function useLibrary(): boolean {
  // If the library is already loaded at mount, the first render shows the workspace without a
  // spinner, and the effect below does nothing.
  const [isLoaded, setLoaded] = useState(ScratchBlocksLoader.isLoaded);
  const [failure, setFailure] = useState<Error | null>(null);
  useEffect(() => {
    if (isLoaded) return;
    ScratchBlocksLoader.load().then(
      () => setLoaded(true),
      error => {
        guiLog.error(error);
        setFailure(new Error(`lazy scratch-blocks: ${error}`, {cause: error}));
      }
    );
  }, [isLoaded]);
  // Thrown while rendering, because an error boundary does not catch the rejection of a promise.
  if (failure) throw failure;
  return isLoaded;
}

/**
 * BlocksArea passes only `hasGrid` of these; the other two have to come from the drop area wrapped
 * around the view.
 */
interface ViewProps {
  containerRef: (element: HTMLElement | null) => void;
  dragOver: boolean;
  hasGrid: boolean;
}
const View = DropAreaHOC([DragType.BACKPACK_CODE])(({containerRef, dragOver, hasGrid}: ViewProps) => (
  <div
    ref={containerRef}
    className={classes(styles.blocks, !hasGrid && styles['no-grid'], dragOver && styles['drag-over'])}
  />
));

function BlocksArea({vm, theme, isVisible, canUseCloud}: BlocksProps) {
  const store = useStore<AppState>();
  const dispatch = useAppDispatch();
  const container = useRef<HTMLElement | null>(null);
  const [area, setArea] = useState<BlocksWorkspace | null>(null);
  const [request, setRequest] = useState<PromptRequest | null>(null);
  const locales = useAppSelector(state => state.locales);
  const toolboxXML = useAppSelector(state => state.scratchGui.toolbox.toolboxXML);
  const isMakingBlock = useAppSelector(state => state.scratchGui.customProcedures.active);
  // Being covered means full screen, or at least one modal whose state is exactly `true`.
  const isCovered = useAppSelector(
    ({scratchGui: {modals, mode}}) => mode.isFullScreen || Object.values(modals).includes(true)
  );
  const edited = useAppSelector(state => state.scratchGui.vm.editingTarget);
  const title = useIntl().formatMessage({id: 'gui.gui.codeTab', defaultMessage: 'Code'});
  // The effect that creates the workspace reads theme and title through this. As dependencies of
  // their own, they would make each change of theme or language dispose the workspace and build a
  // new one.
  const latest = useLatest({theme, title});
  const isPaletteHidden = useAddonEnabled('hide-flyout');

  // React has attached the container element by the time a layout effect runs, hence the
  // assertion. Storing the workspace in state causes another render, in which the effects that
  // depend on `area` reach it and the palette edge can appear.
  useLayoutEffect(() => {
    const useCatBlocks = store.getState().scratchGui.timeTravel.year === '2020';
    const created = new BlocksWorkspace(container.current!, {vm, store, theme: latest.current.theme, useCatBlocks});
    installHooks(created, () => latest.current.title, setRequest);
    setArea(created);
    vm.refreshWorkspace();
    return () => created.dispose();
  }, [vm, store, latest]);

  useEffect(() => area?.setVisible(isVisible), [area, isVisible]);
  // While the tab is hidden, a new toolbox is not shown. Since `isVisible` is a dependency too,
  // the palette catches up with the latest one when the tab comes back.
  useEffect(() => {
    if (isVisible) area?.palette.show(toolboxXML);
  }, [area, isVisible, toolboxXML]);
  // The workspace was created with the current theme, so only later changes have to be passed on.
  useChange(theme, changed => area?.setTheme(changed));
  useChange(locales, changed => {
    area?.setLocale(changed).catch(error => guiLog.error('The blocks keep their language:', error));
  });
  // Open menus and field editors of the block library are not part of the React tree, so they have
  // to be closed explicitly when something covers the workspace.
  useChange(isCovered, covered => {
    if (covered) area?.library.hideChaff();
  });
  // What was asked about one sprite must not happen to another.
  useChange(edited, () => {
    setRequest(null);
    if (isMakingBlock) dispatch(deactivateCustomProcedures());
  });

  // Called without a mutation, this is a cancel.
  const closeProcedures = (mutation?: Element): void => {
    dispatch(deactivateCustomProcedures(mutation));
    // The one who asked gets the result first.
    setTimeout(() => area?.showCategory('myBlocks'));
  };
  return (
    <>
      <View
        componentRef={element => {
          container.current = element;
        }}
        hasGrid={theme.wallpaper.gridVisible}
        onDrop={drag => area && dropScript(area, drag)}
      />
      {area && !isPaletteHidden && <PaletteEdge area={area} />}
      <PaletteFooter />
      {request && (
        <PromptWindow
          key={request.number}
          vm={vm}
          request={request}
          canUseCloud={canUseCloud}
          onClose={() => setRequest(null)}
        />
      )}
      {isMakingBlock && <CustomProcedures vm={vm} onRequestClose={closeProcedures} />}
    </>
  );
}

/**
 * Asks for a name on behalf of the block editor. The library must be loaded, which holds because
 * only BlocksArea renders this.
 */
function PromptWindow({
  vm,
  request,
  canUseCloud,
  onClose
}: {
  vm: VM;
  request: PromptRequest;
  canUseCloud: boolean;
  onClose: () => void;
}) {
  const {message, defaultValue, callback, title, type, owners} = request;
  const {Msg, Variables} = ScratchBlocksLoader.get();
  const locale = useAppSelector(state => state.locales.locale);
  const changesOwners = useAddonEnabled('swap-local-global');
  const isNamed = type === Variables.SCALAR_VARIABLE_TYPE || type === Variables.LIST_VARIABLE_TYPE;
  // A new variable or list has no owners yet and always gets the options. An existing one gets
  // them only with the addon: renaming a list without it asks for the name alone. Other types
  // never have options.
  const hasOptions = isNamed && (!owners || changesOwners);
  return (
    <VariablePrompt
      title={
        (owners && hasOptions && addonText(locale, 'swap-local-global', `edit-${type || 'variable'}-header`)) ||
        (title ?? Msg.VARIABLE_MODAL_TITLE)
      }
      label={message}
      defaultValue={defaultValue}
      isStage={vm.editingTarget?.isStage ?? false}
      showListMessage={type === Variables.LIST_VARIABLE_TYPE}
      showVariableOptions={hasOptions}
      owners={owners}
      showCloudOption={canUseCloud && type === Variables.SCALAR_VARIABLE_TYPE}
      vm={vm}
      onOk={(name, options) => {
        // The callback may ask again.
        onClose();
        // The callback also receives the names already in use for this type. Options are passed
        // only if the user could see them, so that hidden defaults are not taken for a choice.
        callback(name, vm.runtime.getAllVarNamesOfType(type ?? ''), hasOptions ? options : undefined);
      }}
      onCancel={onClose}
    />
  );
}
