/*
 * Renders four pages about a project's code from one ready ProjectStatistics object: a summary
 * with score and advice, counts by category, the most complex scripts, and the sprites. The pages
 * count nothing anew; they rely on the lists arriving sorted, largest first. Each begins with a
 * check for missing content and then shows a hint in place of its lists. Wording comes from the
 * shared texts or from messages written in place, and small components for tiles, tags, advice and
 * empty pages keep the look the same.
 */
import {
  Blocks,
  ChevronRight,
  CircleCheck,
  ListTree,
  PackagePlus,
  ScrollText,
  Shapes,
  UnfoldVertical,
  type LucideIcon
} from 'lucide-react';
import {useMemo, type ReactNode} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../ui/controls/empty-state';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import {readLabels} from '../../base/workspace/block-labels';
import {useVm} from '../../base/reducers/app-state';
import type {ProjectStatistics, Recommendation, ScriptStatistics} from './statistics';
import {advice, categoryLabel, levels, scriptLabel, texts} from './texts';
import styles from './project-statistics.module.css';

/**
 * The list arrives sorted by score, so cutting it here keeps the highest scores.
 */
const MOST_SCRIPTS = 8;

/**
 * All four pages take the same props, though Scripts alone uses the callback.
 */
export interface PageProps {
  statistics: ProjectStatistics;
  /**
   * Receives the whole entry of the chosen row, so the caller has both the target id and the id of
   * the first block.
   */
  onShowScript: (script: ScriptStatistics) => void;
}

/**
 * Both limits belong to the higher level: 60 is high, 59 and 30 are medium, 29 is low. The result
 * is a key of levels and also the data-level attribute that styles can select on.
 */
const levelOf = (score: number): keyof typeof levels => (score >= 60 ? 'high' : score >= 30 ? 'medium' : 'low');
/**
 * The Record type makes the compiler ask for an icon as soon as a new recommendation id is added.
 */
const adviceIcons: Record<Recommendation['id'], LucideIcon> = {
  nesting: ListTree,
  length: UnfoldVertical,
  'custom-blocks': PackagePlus,
  scripts: ScrollText
};

/**
 * Shows the size, the complexity score and the advice. Without blocks it shows no score, just tags
 * for the sprites, costumes and sounds that exist.
 */
export function Overview({statistics}: PageProps): ReactNode {
  const {formatMessage} = useIntl();
  const {blockCount, scriptCount, spriteCount, costumeCount, soundCount, maxDepth, complexityScore} = statistics;
  // A project without code can still have media, so the parts above zero are listed under the
  // hint.
  if (!blockCount) {
    return (
      <Nothing
        icon={Blocks}
        title={<FormattedMessage id="block-count/empty-title" defaultMessage="No blocks yet" />}
        hint={
          <FormattedMessage
            id="block-count/empty-help"
            defaultMessage="As soon as there is code, its size and structure show here."
          />
        }
      >
        <div className={styles.facts}>
          {spriteCount > 0 && <Tag text={texts.spritesValue} values={{count: spriteCount}} />}
          {costumeCount > 0 && <Tag text={texts.costumes} values={{num: costumeCount}} />}
          {soundCount > 0 && <Tag text={texts.sounds} values={{num: soundCount}} />}
        </div>
      </Nothing>
    );
  }
  // The second circle declares a pathLength of 100, so its dash length is the score itself: a
  // score of 40 draws 40 percent of the ring, whatever the radius. When no recommendation applies,
  // one entry with a check mark stands in the list instead. The count is handed to each advice
  // text, and a text without that placeholder ignores it.
  return (
    <>
      <p className={styles.subtitle}>
        <FormattedMessage
          id="block-count/summary-inline"
          defaultMessage="{blocks, plural, one {1 block} other {# blocks}} in {sprites, plural, one {1 sprite} other {# sprites}} and {scripts, plural, one {1 script} other {# scripts}}"
          values={{blocks: blockCount, sprites: spriteCount, scripts: scriptCount}}
        />
      </p>
      <section className={styles.score} data-level={levelOf(complexityScore)}>
        <div
          className={styles.ring}
          title={formatMessage({
            id: 'block-count/score-help',
            defaultMessage: 'From the size, structure and nesting of the code'
          })}
        >
          <svg viewBox="0 0 96 96" aria-hidden>
            <circle cx="48" cy="48" r="42" />
            <circle cx="48" cy="48" r="42" pathLength="100" strokeDasharray={`${complexityScore} 100`} />
          </svg>
          <div>
            <b>{complexityScore}</b>
            <small>
              <FormattedMessage id="block-count/out-of-100" defaultMessage="out of 100" />
            </small>
          </div>
        </div>
        <div>
          <FormattedMessage id="block-count/complexity-score" defaultMessage="Complexity score" />
          <p>
            <FormattedMessage {...levels[levelOf(complexityScore)]} />
          </p>
        </div>
      </section>
      <div className={styles.tiles}>
        <Tile value={blockCount}>
          <FormattedMessage id="block-count/total-blocks" defaultMessage="Blocks" />
        </Tile>
        <Tile value={scriptCount}>
          <FormattedMessage {...texts.scripts} />
        </Tile>
        <Tile value={spriteCount}>
          <FormattedMessage {...texts.sprites} />
        </Tile>
        <Tile value={maxDepth}>
          <FormattedMessage id="block-count/max-nesting" defaultMessage="Deepest nesting" />
        </Tile>
      </div>
      <h3 className="section">
        <FormattedMessage id="block-count/recommendations" defaultMessage="Recommendations" />
      </h3>
      <ul className={styles.advice}>
        {statistics.recommendations.map(({id, count}) => (
          <Advice
            key={id}
            icon={adviceIcons[id]}
            title={<FormattedMessage {...advice[id].title} />}
            detail={<FormattedMessage {...advice[id].detail} values={{count}} />}
          />
        ))}
        {!statistics.recommendations.length && (
          <Advice
            icon={CircleCheck}
            title={<FormattedMessage id="block-count/balanced-title" defaultMessage="Well balanced" />}
            detail={
              <FormattedMessage
                id="block-count/balanced-detail"
                defaultMessage="Scripts are short and easy to follow. Nothing needs tidying up."
              />
            }
          />
        )}
      </ul>
    </>
  );
}

/**
 * Digits are grouped by the default locale of the runtime, so 30000 can show as 30,000.
 */
const Tile = ({value, children}: {value: number; children: ReactNode}) => (
  <div className={styles.tile}>
    <b>{value.toLocaleString()}</b>
    <span>{children}</span>
  </div>
);

/**
 * The icon is renamed to a capital letter because JSX takes a lowercase tag for an HTML element.
 */
const Advice = ({icon: Icon, title, detail}: {icon: LucideIcon; title: ReactNode; detail: ReactNode}) => (
  <li>
    <Icon size={18} />
    <div>
      <b>{title}</b>
      <div>{detail}</div>
    </div>
  </li>
);

/**
 * Shows how many events, loops, conditions and custom block definitions there are, then a bar for
 * each category of blocks.
 */
export function Code({statistics}: PageProps): ReactNode {
  const {formatMessage} = useIntl();
  const {categories, eventCount, loopCount, conditionalCount, customDefinitionCount} = statistics;
  // Categories are counted from the same opcodes as the blocks, so the list is empty exactly when
  // the block count is 0.
  if (!categories.length) {
    return (
      <Nothing
        icon={Blocks}
        title={<FormattedMessage id="block-count/empty-code-title" defaultMessage="No code yet" />}
        hint={
          <FormattedMessage id="block-count/empty-code-help" defaultMessage="Drag blocks from the palette to begin." />
        }
      />
    );
  }
  return (
    <>
      <div className={styles.tiles}>
        <Tile value={eventCount}>
          <FormattedMessage id="block-count/event-blocks" defaultMessage="Event blocks" />
        </Tile>
        <Tile value={loopCount}>
          <FormattedMessage id="block-count/loop-blocks" defaultMessage="Loops" />
        </Tile>
        <Tile value={conditionalCount}>
          <FormattedMessage id="block-count/conditional-blocks" defaultMessage="Conditions" />
        </Tile>
        <Tile value={customDefinitionCount}>
          <FormattedMessage id="block-count/custom-blocks" defaultMessage="Custom blocks" />
        </Tile>
      </div>
      <h3 className="section">
        <FormattedMessage id="block-count/block-distribution" defaultMessage="Blocks by category" />
      </h3>
      <ul className={styles.bars}>
        {categories.map(([name, count]) => {
          // The formatter is passed along because categoryLabel is a plain function and cannot
          // call the hook itself. For a category without a known color the result has none, and
          // the inline background is then left unset.
          const {label, color} = categoryLabel(name, formatMessage);
          // Bars are relative to the first category, which is the largest: counts of 40 and 10
          // give widths of 100% and 25%. There is no division by zero, as a listed category has at
          // least one block.
          return (
            <li key={name}>
              <span title={label}>{label}</span>
              <i style={{width: `${(100 * count) / categories[0][1]}%`, background: color}} />
              <b>{count.toLocaleString()}</b>
            </li>
          );
        })}
      </ul>
    </>
  );
}

/**
 * Lists the scripts with the highest scores as buttons that hand their entry to onShowScript.
 */
export function Scripts({statistics: {scripts}, onShowScript}: PageProps): ReactNode {
  const vm = useVm();
  const {formatMessage} = useIntl();
  // Labels are read again only when the vm changes, not on each render. They are null while the
  // block library is not loaded, and scriptLabel then makes a name from the opcode. This hook must
  // stay above the early return, since React needs the same hooks in the same order on each
  // render.
  const blocks = useMemo(
    () => (ScratchBlocksLoader.isLoaded() ? readLabels(vm, ScratchBlocksLoader.get()) : null),
    [vm]
  );
  if (!scripts.length) {
    return (
      <Nothing
        icon={ScrollText}
        title={<FormattedMessage id="block-count/empty-scripts-title" defaultMessage="No scripts yet" />}
        hint={
          <FormattedMessage
            id="block-count/empty-scripts-help"
            defaultMessage="Blocks that belong together make a script."
          />
        }
      />
    );
  }
  // The key joins target id and script id because blocks are stored per target, so a block id
  // alone need not be unique in the project. The stage gets a translated name, while sprites show
  // their own.
  return (
    <>
      <p className={styles.subtitle}>
        <FormattedMessage
          id="block-count/scripts-help"
          defaultMessage="The most complex scripts. Choose one to see it in the code."
        />
      </p>
      <ul className={styles.things}>
        {scripts.slice(0, MOST_SCRIPTS).map(script => (
          <li key={script.targetId + script.id}>
            <button type="button" className={styles.thing} onClick={() => onShowScript(script)}>
              <b>
                {script.isStage ? (
                  <FormattedMessage id="gui.stageSelector.stage" defaultMessage="Stage" />
                ) : (
                  script.targetName
                )}
              </b>
              <span>{scriptLabel(script.opcode, formatMessage, blocks)}</span>
              <Tag text={texts.blocksValue} values={{count: script.length}} />
              <Tag text={texts.depthValue} values={{count: script.maxDepth}} />
              <ChevronRight size={16} />
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}

export function Sprites({statistics: {targets}}: PageProps): ReactNode {
  // The stage is one of the targets but no sprite. Filtering keeps the order, so the sprite with
  // the most blocks comes first.
  const sprites = targets.filter(({isStage}) => !isStage);
  if (!sprites.length) {
    return (
      <Nothing
        icon={Shapes}
        title={<FormattedMessage id="block-count/empty-sprites-title" defaultMessage="No sprites yet" />}
        hint={<FormattedMessage id="block-count/empty-sprites-help" defaultMessage="Add one below the stage." />}
      />
    );
  }
  // Rows have the look of those in Scripts, but they are plain list items without a button.
  return (
    <ul className={styles.things}>
      {sprites.map(({id, name, blocks, scripts}) => (
        <li key={id} className={styles.thing}>
          <b>{name}</b>
          <Tag text={texts.blocksValue} values={{count: blocks}} />
          <Tag text={texts.scriptsValue} values={{count: scripts}} />
        </li>
      ))}
    </ul>
  );
}

/**
 * The names in values must match the placeholder in the text: costumes and sounds expect num,
 * while blocksValue and its neighbours expect count.
 */
const Tag = ({text, values}: {text: MessageDescriptor; values: Record<string, number>}) => (
  <span className="tag">
    <FormattedMessage {...text} values={values} />
  </span>
);

/**
 * Passes its props straight on, so children, such as the tags in Overview, end up inside
 * EmptyState.
 */
const Nothing = (props: {icon: LucideIcon; title: ReactNode; hint: ReactNode; children?: ReactNode}) => (
  <div className={styles.nothing}>
    <EmptyState {...props} />
  </div>
);
