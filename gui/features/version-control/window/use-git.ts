import {createContext, useContext, useEffect, useMemo, useRef, useState, useSyncExternalStore} from 'react';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {useLatest} from '../../../../ui/hooks/use-latest';
import type {VM} from '../../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector, useVm} from '../../../base/reducers/app-state';
import {showToast} from '../../../base/reducers/toast';
import {localizeGitError, toGitError} from '../errors/git-error';
import * as store from '../store';
import {makeTypedTexts, type TypedTexts} from './typed-texts';

/** In milliseconds: so long a success is shown. */
const NOTICE = 3200;
/** After the last edit of the project, until its changes are looked for. */
const PAUSE = 700;

/** What every page of the window works with. */
export interface Git {
  state: store.GitState;
  vm: VM;
  projectId: string | undefined;
  title: string;
  hasUnsavedWork: boolean;
  typed: TypedTexts;
  /** Something runs, and nothing else can be begun. */
  isBusy: boolean;
  /** The user reads why the work has failed. Undefined then, and when the user has given it up. */
  run<T>(work: () => Promise<T>): Promise<T | undefined>;
  fail(text: string): void;
  succeed(text: string): void;
  refresh(): Promise<void>;
  close(): void;
}

const Context = createContext<Git | null>(null);
export const GitProvider = Context.Provider;
export const useGit = (): Git => useContext(Context)!;

/** For the window itself. The text is the last success, as long as it is shown. */
export function useGitWindow(close: () => void): [git: Git, success: string] {
  const state = useSyncExternalStore(store.subscribe, store.getState);
  const vm = useVm();
  const dispatch = useAppDispatch();
  const projectId = useAppSelector(({scratchGui}) => scratchGui.projectState.projectId);
  const title = useAppSelector(({scratchGui}) => scratchGui.projectTitle);
  const hasUnsavedWork = useAppSelector(({scratchGui}) => scratchGui.projectChanged);
  const [success, setSuccess] = useState('');
  const [isOpening, setOpening] = useState(true);
  const [typed] = useState(makeTypedTexts);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useLatest({close, id: projectId === null ? undefined : String(projectId)});

  const actions = useMemo(() => {
    const fail = (text: string): void => void (text && dispatch(showToast(text, 'error', 'bottom-right')));
    return {
      fail,
      async run<T>(work: () => Promise<T>): Promise<T | undefined> {
        try {
          return await work();
        } catch (error) {
          const {code, message, raw} = toGitError(error);
          if (code !== 'ABORTED') fail(localizeGitError(message, raw));
          return undefined;
        }
      },
      succeed(text: string): void {
        clearTimeout(timer.current);
        setSuccess(text);
        timer.current = setTimeout(() => setSuccess(''), NOTICE);
      },
      async refresh(): Promise<void> {
        await store.writeOpenText();
        await store.refreshRepository({vm, projectId: latest.current.id});
        await store.refreshHistory();
      },
      close: () => latest.current.close()
    };
  }, [dispatch, vm, latest]);

  useEffect(() => () => clearTimeout(timer.current), []);
  const {run, refresh} = actions;
  useEffect(() => void run(refresh).then(() => setOpening(false)), [run, refresh]);
  useFollowedProject(vm);
  // Whether there is a repository is not known at first.
  const isBusy = state.op !== null || (isOpening && !state.repo.initialized);
  const git = {...actions, state, vm, projectId: latest.current.id, title, hasUnsavedWork, typed, isBusy};
  return [git, success];
}

/** What the project changes appears a moment later among the changes. */
function useFollowedProject(vm: VM): void {
  useEffect(() => {
    const look = (): void =>
      void store.refreshRepository({vm}).catch(error => guiLog.error('Failed to refresh git state', error));
    let timer: ReturnType<typeof setTimeout>;
    const end = vm.listen('PROJECT_CHANGED', () => {
      clearTimeout(timer);
      timer = setTimeout(look, PAUSE);
    });
    return () => {
      end();
      clearTimeout(timer);
    };
  }, [vm]);
}
