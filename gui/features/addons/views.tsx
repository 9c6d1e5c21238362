import {
  Activity,
  Component,
  useDeferredValue,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
  type ComponentType,
  type ReactNode
} from 'react';
import {createPortal} from 'react-dom';
import type {Stop} from '../../../common/event-emitter';
import {Listeners} from '../../../common/listeners';
import {insertIntoSlot, useSlots, type AddonSlotName} from '../../../ui/controls/addon-slot';
import {useAppSelector} from '../../base/reducers/app-state';

export interface ViewOptions {
  /** Where it stands. Without one it is there on its own, as a window is. */
  slot?: AddonSlotName;
  /** Among those of other addons; lower ones come first. */
  order?: number;
  /** Also beside a stage that fills the window, and in the player. */
  isEverywhere?: boolean;
}
interface View extends ViewOptions {
  id: number;
  Content: ComponentType;
  onError: (error: unknown) => void;
}

let views: readonly View[] = [];
let count = 0;
const listeners = new Listeners();
function change(changed: readonly View[]): void {
  views = changed;
  listeners.tell();
}

/** A component of an addon, within the editor: it has its store, its language and its virtual machine. */
export function addView(Content: ComponentType, options: ViewOptions, onError: View['onError']): Stop {
  const view = {...options, Content, onError, id: count++};
  change([...views, view]);
  return () => change(views.filter(other => other !== view));
}

/** What addons show. The editor has it once. */
export function AddonViews() {
  const {isPlayerOnly, isFullScreen} = useAppSelector(({scratchGui: {mode}}) => mode);
  // The slots come back a moment before what stands in them.
  const wasFullScreen = useDeferredValue(isFullScreen);
  return useSyncExternalStore(listeners.subscribe, () => views).map(
    ({id, Content, slot, order = 0, isEverywhere = false, onError}) => {
      const isHidden = !isEverywhere && (isFullScreen || wasFullScreen);
      return (
        (!isPlayerOnly || isEverywhere) && (
          <Guard key={id} onError={onError}>
            <Activity mode={isHidden ? 'hidden' : 'visible'}>
              {slot ? (
                <InSlot name={slot} order={order} isKept={isHidden}>
                  <Content />
                </InSlot>
              ) : (
                <Content />
              )}
            </Activity>
          </Guard>
        )
      );
    }
  );
}

interface InSlotProps {
  name: AddonSlotName;
  order: number;
  /** Goes on without its slot, so that it is as before when that is there again. */
  isKept: boolean;
  children: ReactNode;
}
function InSlot({name, order, isKept, children}: InSlotProps) {
  const slot = useSlots(name).at(-1);
  const [container] = useState(() => {
    const element = document.createElement('div');
    element.style.display = 'contents';
    return element;
  });
  useLayoutEffect(() => {
    if (slot) insertIntoSlot(slot, container, order);
    return () => container.remove();
  }, [slot, container, order]);
  return (slot || isKept) && createPortal(children, container);
}

/** An addon that fails is gone, and the editor goes on. */
class Guard extends Component<{onError: View['onError']; children: ReactNode}> {
  override state = {hasFailed: false};
  static getDerivedStateFromError = () => ({hasFailed: true});
  override componentDidCatch(error: unknown): void {
    this.props.onError(error);
  }
  override render(): ReactNode {
    return !this.state.hasFailed && this.props.children;
  }
}
