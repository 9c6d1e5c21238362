import '@fontsource/jetbrains-mono/400.css';
import '@fontsource/jetbrains-mono/700.css';
import '@xterm/xterm/css/xterm.css';
import type {ITheme} from '@xterm/xterm';
import {useEffect, useRef, type CSSProperties} from 'react';
import {useLatest} from '../../../../ui/hooks/use-latest';
import {classes} from '../../../../ui/styles/classes';
import type {Theme} from '../../../../ui/themes/theme';
import type {VM} from '../../../../vm/virtual-machine';
import {setIdentitySources} from '../../accounts/identity';
import {workingTree as tree} from '../../version-control/git-operations';
import {Screen} from './screen';
import styles from './terminal.module.css';

interface PlinkenTerminalProps {
  vm: VM;
  /** A change of it takes other colours from the page. */
  themeId: Theme['id'];
  /** A line has changed the working tree. The next one waits for the answer. */
  onWorktreeChanged: () => unknown;
  className?: string;
  style?: CSSProperties;
}

/** A command line over the project's files. */
export function PlinkenTerminal({vm, themeId, onWorktreeChanged, className, style}: PlinkenTerminalProps) {
  const box = useRef<HTMLDivElement>(null);
  const screen = useRef<Screen | null>(null);
  const changed = useLatest(onWorktreeChanged);

  useEffect(() => setIdentitySources({local: vm.runtime.ioDevices.userData.getUsername()}), [vm]);
  useEffect(() => {
    let isGone = false;
    const sizes = new ResizeObserver(() => screen.current?.fit());
    const start = (): void => {
      if (isGone) return;
      const prepare = (): Promise<unknown> => tree.preparePlinkenWorkspace(vm);
      screen.current = new Screen(box.current!, readColors(box.current!), prepare, () => changed.current());
      void screen.current.start();
      screen.current.focus();
      sizes.observe(box.current!);
    };
    // The size of a cell is that of the font's letters.
    document.fonts.load('12px "JetBrains Mono"').then(start, start);
    return () => {
      isGone = true;
      sizes.disconnect();
      screen.current?.dispose();
      screen.current = null;
    };
  }, [changed, vm]);
  useEffect(() => {
    // The window's own keys are the shell's while it has the focus. React does not tell when a closing dialog gives that back.
    const takeKeys = ({type}: Pick<Event, 'type'>): void => window.EditorPreload?.takeAllKeys(type === 'focusin');
    const element = box.current!;
    const events = ['focusin', 'focusout'];
    for (const event of events) element.addEventListener(event, takeKeys);
    return () => {
      for (const event of events) element.removeEventListener(event, takeKeys);
      takeKeys({type: 'focusout'});
    };
  }, []);
  useEffect(() => {
    // The page has the colours of its new theme in the next frame.
    const frame = requestAnimationFrame(() => screen.current?.setTheme(readColors(box.current!)));
    return () => cancelAnimationFrame(frame);
  }, [themeId]);

  return (
    <div className={classes(styles.terminal, className)} style={style}>
      <div ref={box} className={styles.screen} />
    </div>
  );
}

/** The terminal knows only colours as numbers, the page also others. */
function readColors(element: HTMLElement): ITheme {
  const style = getComputedStyle(element);
  const context = document.createElement('canvas').getContext('2d')!;
  const color = (variable: string, fallback: string): string => {
    context.fillStyle = fallback;
    context.fillStyle = resolveColor(element, style.getPropertyValue(variable).trim());
    return String(context.fillStyle);
  };
  const background = color('--ui-white', '#ffffff');
  const foreground = color('--text-primary', '#575e75');
  return {
    background,
    foreground,
    cursor: foreground,
    cursorAccent: background,
    selectionBackground: color('--ui-black-transparent', '#00000026'),
    cyan: color('--accent-text', '#176c6f'),
    red: color('--danger', '#b3261e')
  };
}

/** Of a value such as `light-dark(…)`, what it is here. */
function resolveColor(element: HTMLElement, value: string): string {
  const sample = document.createElement('i');
  sample.style.color = value;
  element.append(sample);
  const {color} = getComputedStyle(sample);
  sample.remove();
  return value && color;
}
