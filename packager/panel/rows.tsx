import {ChevronRight, CircleHelp, TriangleAlert} from 'lucide-react';
import {useState, type ReactNode} from 'react';
import {Checkbox} from '../../ui/controls/checkbox';
import {classes} from '../../ui/styles/classes';
import {useTranslation} from '../locales/translate';
import {documentationPage} from '../page/brand';
import styles from './rows.module.css';

/** Rows of a card, each with one setting, and what stands between them. */

interface RowProps {
  name?: ReactNode;
  /** The page of the documentation that explains the setting. */
  help?: string;
  children?: ReactNode;
}

interface FieldRowProps extends RowProps {
  /** The name stands above what the row holds. */
  stacked?: boolean;
  /** What the row holds is not one text field, which a press on the name would reach. */
  isGroup?: boolean;
}

export function FieldRow({name, help, stacked = false, isGroup = false, children}: FieldRowProps) {
  const Box = isGroup ? 'div' : 'label';
  return (
    <div className={classes(styles.row, styles.field, stacked && styles.stacked)}>
      <Box className={styles.content}>
        <span className={styles.name}>{name}</span>
        {children}
      </Box>
      {help && <HelpLink slug={help} />}
    </div>
  );
}

/** For what is not a name and its field. */
export const Row = ({children}: {children: ReactNode}) => <div className={styles.row}>{children}</div>;

interface ChoiceProps extends RowProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

export const CheckboxRow = ({name, help, checked, onChange}: ChoiceProps) => (
  <div className={styles.row}>
    <label className={styles.content}>
      <Checkbox checked={checked} onChange={event => onChange(event.target.checked)} />
      {name}
    </label>
    {help && <HelpLink slug={help} />}
  </div>
);

/** One of several in a group, of which one is chosen. */
export const RadioRow = ({name, help, checked, onChange, group}: ChoiceProps & {group: string}) => (
  <div className={styles.row}>
    <label className={styles.content}>
      <input type="radio" className={styles.radio} name={group} checked={checked} onChange={() => onChange(true)} />
      {name}
    </label>
    {help && <HelpLink slug={help} />}
  </div>
);

/** Absent while there is no documentation. */
export function HelpLink({slug}: {slug: string}) {
  const title = useTranslation()('options.learnMore');
  const href = documentationPage(slug);
  if (!href) return null;
  return (
    <a
      className={`icon-button ${styles.help}`}
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      title={title}
      aria-label={title}
    >
      <CircleHelp size={16} />
    </a>
  );
}

export const Heading = ({children}: {children: ReactNode}) => <h3 className={styles.heading}>{children}</h3>;

/** Explains the row above it, at its text when indented. */
export const Hint = ({indented = false, children}: {indented?: boolean; children: ReactNode}) => (
  <p className={classes(styles.hint, indented && styles.indented)}>{children}</p>
);

/** Hairlines part groups that follow each other. */
export const Group = ({children}: {children: ReactNode}) => <div className={styles.group}>{children}</div>;

/** What belongs to the choice above it. */
export const Indented = ({children}: {children: ReactNode}) => <div className={styles.indented}>{children}</div>;

export const Warning = ({children}: {children: ReactNode}) => (
  <div className={styles.warning}>
    <TriangleAlert size={16} />
    <div>{children}</div>
  </div>
);

interface FoldProps {
  summary: string;
  /** How it starts. Then only the user opens and closes it. */
  isOpen: boolean;
  children: ReactNode;
}

export function Fold({summary, isOpen, children}: FoldProps) {
  const [startsOpen] = useState(isOpen);
  return (
    <details className={styles.fold} open={startsOpen}>
      <summary>
        <ChevronRight size={16} />
        {summary}
      </summary>
      {children}
    </details>
  );
}
