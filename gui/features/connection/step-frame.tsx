import {Bluetooth, type LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';
import {classes} from '../../../ui/styles/classes';
import type {Device} from './connection-modal';
import styles from './connection-modal.module.css';

interface ProgressDotsProps {
  total?: number;
  counter?: number;
  success?: boolean;
  error?: boolean;
}

/** How far the user has come. */
export const ProgressDots = ({total = 3, counter, success = false, error = false}: ProgressDotsProps) => (
  <span className={classes(styles.dots, error ? styles['is-error'] : success && styles['is-success'])} aria-hidden>
    {Array.from({length: total}, (_, i) => (
      <i key={i} className={error || success || i === counter ? styles['is-on'] : undefined} />
    ))}
  </span>
);

/** What a step says, and below it the dots and what can be done. */
export const StepFrame = ({
  dots,
  buttons,
  children
}: {
  dots: ProgressDotsProps | null;
  buttons: ReactNode;
  children: ReactNode;
}) => (
  <>
    <div className={styles.step} role="status">
      {children}
    </div>
    <footer className={styles.footer}>
      {dots ? <ProgressDots {...dots} /> : <span className={styles.dots} />}
      {buttons}
    </footer>
  </>
);

/** The picture of a device, with a sign for how it stands with it. */
export const DeviceSign = ({
  device: {connectionIconURL},
  icon: Icon,
  kind
}: {
  device: Device;
  icon: LucideIcon;
  kind?: 'is-success' | 'is-error';
}) => (
  <div className={styles.sign}>
    {connectionIconURL ? <img src={connectionIconURL} alt="" draggable={false} /> : <Bluetooth size={64} aria-hidden />}
    <span className={classes(kind && styles[kind])}>
      <Icon size={18} aria-hidden />
    </span>
  </div>
);

/** Turns while something is being looked for. */
export const Radar = ({turning = false, children}: {turning?: boolean; children: ReactNode}) => (
  <div className={styles.radar}>
    <i />
    <i />
    <i />
    {turning && <em />}
    {children}
  </div>
);
