import type {Stop} from '../../../common/event-emitter';
import type {VM} from '../../../vm/virtual-machine';

/** Calls now, and whenever the project has changed or another one is there. */
export function followProject({runtime}: VM, read: () => void): Stop {
  read();
  const ends = [runtime.listen('PROJECT_LOADED', read), runtime.listen('PROJECT_CHANGED', read)];
  return () => ends.forEach(end => end());
}
