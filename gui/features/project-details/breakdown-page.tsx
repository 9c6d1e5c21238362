/*
 * Shows a finished size report: a bar and a size for each category, and below them the largest
 * parts. Nothing is measured or sorted here, so both lists appear in the order in which the report
 * gives them. The percentage goes straight into the width of the bar, so 25 fills a quarter of it.
 */
import {defineMessages, FormattedMessage as Text, type MessageDescriptor} from 'react-intl';
import {type Category, type SizeReport} from './size-report';
import {formatSize} from '../../../common/size-text';
import styles from './project-details.module.css';

/**
 * The keys are the category values of the report itself, so both lists find their text here. The
 * Record type turns a category without a text into a type error.
 */
const categoryNames: Record<Category, MessageDescriptor> = defineMessages({
  Costumes: {id: 'vn.projectMeta.costumes', defaultMessage: 'Costumes'},
  Sounds: {id: 'vn.projectMeta.sounds', defaultMessage: 'Sounds'},
  'Variables and lists': {id: 'vn.projectMeta.variablesAndLists', defaultMessage: 'Variables and lists'},
  'Custom assets': {id: 'vn.projectMeta.customAssets', defaultMessage: 'Custom assets'},
  Fonts: {id: 'vn.projectMeta.fonts', defaultMessage: 'Fonts'}
});

/** What makes the project as large as it is. */
export const BreakdownPage = ({report: {categories, largest}}: {report: SizeReport}) => (
  <>
    <h2 className="section">
      <Text id="vn.projectMeta.breakdown" defaultMessage="Size breakdown" />
    </h2>
    <p>
      <Text
        id="vn.projectMeta.breakdownDescription"
        defaultMessage="A fast estimate from live assets, variables and lists in the VM."
      />
    </p>
    <ul className={styles.shares}>
      {categories.map(({name, size, percent}) => (
        <li key={name}>
          <span>
            <Text {...categoryNames[name]} />
          </span>
          <div className="progress">
            <i style={{width: `${percent}%`}} />
          </div>
          <b>{formatSize(size)}</b>
        </li>
      ))}
    </ul>
    <h3 className="section">
      <Text id="vn.projectMeta.largestParts" defaultMessage="Largest parts" />
    </h3>
    <ol className={styles.parts}>
      {largest.map(({name, label, category, size}) => (
        <li key={name}>
          <b title={label}>{label}</b>
          <small>
            <Text {...categoryNames[category]} />
          </small>
          <span>{formatSize(size)}</span>
        </li>
      ))}
    </ol>
  </>
);
