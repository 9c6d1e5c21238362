import {createContext, useContext, useEffect, useRef, type RefObject} from 'react';
import type {AnyWindow} from './window-manager';

/** Another record each time somebody asks for the window inside, which may be open already. */
export const AskedFor = createContext<object | null>(null);

/** Who asks for a window wants to see and use it: not behind the others. */
export function useComeToFront(host: RefObject<AnyWindow | null>): void {
  const asked = useContext(AskedFor);
  const last = useRef(asked);
  useEffect(() => {
    if (asked && last.current !== asked) host.current?.show().focus();
    last.current = asked;
  }, [asked, host]);
}
