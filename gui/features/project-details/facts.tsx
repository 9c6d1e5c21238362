import type {ReactNode} from 'react';
import {FormattedMessage} from 'react-intl';
import styles from './project-details.module.css';

/** A list of `Fact`s. */
export const Facts = ({children}: {children: ReactNode}) => <dl className={styles.facts}>{children}</dl>;

/** A row of a label and a value, which may be missing. */
export const Fact = ({label, value}: {label: ReactNode; value: ReactNode}) => (
  <div>
    <dt>{label}</dt>
    {value === undefined || value === null || value === '' ? (
      <dd className={styles.missing}>
        <FormattedMessage id="vn.projectMeta.notRecorded" defaultMessage="Not recorded" />
      </dd>
    ) : (
      <dd>{value}</dd>
    )}
  </div>
);
