import type {AskedPermission} from '../api';
import type {Frame} from './frame';

/**
 * The browser has no event for "a page asks", so the asking functions ask the main process first. Until it has said
 * yes the browser refuses by itself, which also settles frames and workers.
 */
export function askForPermissions(frame: Frame): void {
  const waiting = new Map<number, (allowed: boolean) => void>();
  let count = 0;
  frame.entry.permit = (id, allowed) => {
    waiting.get(id)?.(allowed);
    waiting.delete(id);
  };

  function permit(names: AskedPermission[]): Promise<boolean> {
    return new Promise(resolve => {
      waiting.set(++count, resolve);
      frame.tell({do: 'permit', id: count, names});
    });
  }

  function wrap<T extends object, K extends keyof T>(
    owner: T | undefined,
    name: K,
    around: (real: (...values: any[]) => Promise<any>, ...values: any[]) => Promise<unknown>
  ): void {
    const real = owner?.[name] as ((...values: any[]) => Promise<any>) | undefined;
    if (!owner || !real) return;
    owner[name] = function (this: unknown, ...values: unknown[]) {
      return around(real.bind(this), ...values);
    } as T[K];
  }

  const refusal = (): DOMException => new DOMException('Permission denied', 'NotAllowedError');

  for (const name of ['read', 'readText'] as const) {
    wrap(globalThis.Clipboard?.prototype, name, async (real, ...values) => {
      if (!(await permit(['clipboard-read']))) throw refusal();
      try {
        return await real(...values);
      } finally {
        frame.tell({do: 'permitted', names: ['clipboard-read']});
      }
    });
  }

  for (const name of ['write', 'writeText'] as const) {
    wrap(globalThis.Clipboard?.prototype, name, async (real, ...values) => {
      // Right after a press of the user the browser asks nobody, and a yes counts as one.
      if (!navigator.userActivation.isActive) await permit(['clipboard-write']);
      return real(...values);
    });
  }

  wrap(globalThis.MediaDevices?.prototype, 'getUserMedia', async (real, wanted?: MediaStreamConstraints) => {
    const names: AskedPermission[] = [];
    if (wanted?.audio) names.push('microphone');
    if (wanted?.video) names.push('camera');
    if (names.length && !(await permit(names))) throw refusal();
    return real(wanted);
  });

  if (!globalThis.Notification) return;
  // The browser allows them for all windows of the application, so it does only while this one shows one.
  const passOn = (): void => {
    if (frame.facts.heldUrl) frame.tell({do: 'permitted', names: ['notifications']});
  };
  let mayNotify = false;
  wrap(Notification, 'requestPermission', async (real, callback?: (answer: string) => void) => {
    const answer = (await permit(['notifications'])) ? await real() : 'denied';
    mayNotify = answer === 'granted';
    if (mayNotify) passOn();
    callback?.(answer);
    return answer;
  });
  const Real = Notification;
  globalThis.Notification = new Proxy(Real, {
    construct(_, values: ConstructorParameters<typeof Notification>) {
      const isAllowed =
        mayNotify && frame.facts.heldUrl !== undefined && (frame.callHeld('call notify', []) as boolean);
      const notification = new Real(...values);
      if (isAllowed) {
        const shown = new Promise(resolve => {
          for (const type of ['show', 'error']) notification.addEventListener(type, resolve, {once: true});
        });
        void shown.then(passOn);
      }
      return notification;
    }
  });

  // "denied" here means only "not asked yet", and pages would give up.
  const asked = ['camera', 'microphone', 'clipboard-read', 'notifications'] satisfies AskedPermission[] as string[];
  wrap(globalThis.Permissions?.prototype, 'query', async (real, description: {name: string}) => {
    const status: PermissionStatus = await real(description);
    if (status.state === 'denied' && asked.includes(description.name)) {
      Object.defineProperty(status, 'state', {value: 'prompt'});
    }
    return status;
  });
  Object.defineProperty(Real, 'permission', {configurable: true, get: () => (mayNotify ? 'granted' : 'default')});
}
