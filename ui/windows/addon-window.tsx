import {useEffect, useRef, useState, type ReactNode} from 'react';
import {createPortal} from 'react-dom';
import {useLatest} from '../hooks/use-latest';
import {useComeToFront} from './asked-for';
import {WindowManager, type AnyWindow} from './window-manager';
import type {WindowOptions} from './window-options';

export interface AddonWindowProps extends Omit<WindowOptions, 'onClose' | 'onMinimize' | 'title'> {
  title: string;
  /** After the window has closed. */
  onClose: () => void;
  onMinimize?: () => void;
  children?: ReactNode;
}

/** The closing animation is over by then. */
const AFTER_CLOSING = 220;

/** A floating window that is open as long as the component is mounted. */
export function AddonWindow({title, children, ...options}: AddonWindowProps) {
  const [container] = useState(createContainer);
  const host = useRef<AnyWindow | null>(null);
  const latest = useLatest({...options, title});
  /** Where it stood before something covered the editor. */
  const frame = useRef({});

  useEffect(() => {
    let isMounted = true;
    const later = (name: 'onClose' | 'onMinimize') => (): void => {
      setTimeout(() => {
        if (isMounted) latest.current[name]?.();
      }, AFTER_CLOSING);
    };
    const opened = WindowManager.createWindow({
      ...latest.current,
      ...frame.current,
      onClose: later('onClose'),
      onMinimize: later('onMinimize')
    });
    opened.setContent(container).show().bringToFront();
    // Before that, nothing in it could take the focus.
    container.querySelector<HTMLElement>('[data-autofocus]')?.focus({preventScroll: true});
    host.current = opened;
    return () => {
      isMounted = false;
      const {x, y, width, height} = ('savedState' in opened && opened.savedState) || opened;
      frame.current = {x, y, width, height};
      opened.destroy(false);
    };
  }, [container, latest]);

  useComeToFront(host);
  useEffect(() => {
    host.current?.setTitle(title);
  }, [title]);

  return createPortal(children, container);
}

function createContainer(): HTMLElement {
  const container = document.createElement('div');
  container.style.display = 'contents';
  return container;
}
