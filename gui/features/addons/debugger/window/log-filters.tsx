/*
 * Holds the log's filter: its shape, the test it makes for rows, and the controls that change it.
 * The controls keep no state of their own; each change passes a whole new filter to onChange, and
 * whoever holds it gives it back as a prop. Search, severity and sprite must all match for a row
 * to be shown.
 */
import {defineMessages, useIntl} from 'react-intl';
import {SearchField} from '../../../../../ui/controls/search-field';
import {SelectMenu} from '../../../../../ui/controls/select-menu';
import {classes} from '../../../../../ui/styles/classes';
import type {VM} from '../../../../../vm/virtual-machine';
import type {LogRow} from '../log';

const severities = ['log', 'warn', 'error'] as const;

export interface LogFilter {
  search: string;
  severities: readonly string[];
  /** Its name; empty for all. */
  sprite: string;
}
/**
 * Lets every row of the three severities through.
 */
export const noFilter: LogFilter = {search: '', severities, sprite: ''};

/**
 * Prepares the search once and returns a test to run on each row. With no severity chosen nothing
 * passes, and a row without targetInfo passes only while no sprite is chosen.
 */
export const createTest = ({search, severities: shown, sprite}: LogFilter): ((row: LogRow) => boolean) => {
  // A search for " Score " becomes "score" and finds "High SCORE 5"; blanks alone count as no
  // search.
  const wanted = search.trim().toLowerCase();
  return ({type, targetInfo, text}) =>
    shown.includes(type) &&
    (!sprite || targetInfo?.name === sprite) &&
    (!wanted || String(text).toLowerCase().includes(wanted));
};

/**
 * Clones are left out, as they would only repeat their sprite's name.
 */
export const spriteNames = ({runtime}: VM): Set<string> =>
  new Set(runtime.targets.filter(({isOriginal, isStage}) => isOriginal && !isStage).map(target => target.getName()));

export const severityCaptions = defineMessages({
  log: {id: 'debugger/severity-log', defaultMessage: 'log'},
  warn: {id: 'debugger/severity-warn', defaultMessage: 'warn'},
  error: {id: 'debugger/severity-error', defaultMessage: 'error'}
});

interface LogFiltersProps {
  vm: VM;
  filter: LogFilter;
  onChange: (filter: LogFilter) => void;
}

export function LogFilters({vm, filter, onChange}: LogFiltersProps) {
  const {formatMessage} = useIntl();
  const sprites = spriteNames(vm);
  // The chosen sprite may have been renamed or deleted since. The menu then shows all sprites, and
  // the next change of any control passes on the empty name.
  const chosen = sprites.has(filter.sprite) ? filter.sprite : '';
  // The order matters: next comes last, so a newly picked sprite wins over the one shown.
  const change = (next: Partial<LogFilter>): void => onChange({...filter, sprite: chosen, ...next});
  const allSprites = formatMessage({id: 'debugger/all-sprites', defaultMessage: 'All sprites'});
  return (
    <>
      <SearchField
        className="kq-debugger-search"
        placeholder={formatMessage({id: 'debugger/search-logs', defaultMessage: 'Search logs'})}
        value={filter.search}
        onChange={search => change({search})}
      />
      <div className="kq-debugger-severity-group">
        {severities.map(severity => {
          const isShown = filter.severities.includes(severity);
          // A severity that is switched on again goes to the end, which is harmless because the
          // test only asks whether it is included.
          const others = filter.severities.filter(one => one !== severity);
          return (
            <button
              key={severity}
              type="button"
              className={classes(
                'kq-debugger-severity',
                `kq-debugger-severity-${severity}`,
                isShown && 'kq-debugger-severity-active'
              )}
              aria-pressed={isShown}
              onClick={() => change({severities: isShown ? others : [...others, severity]})}
            >
              {formatMessage(severityCaptions[severity])}
            </button>
          );
        })}
      </div>
      <SelectMenu
        className="kq-debugger-sprite-select"
        align="right"
        ariaLabel={allSprites}
        value={chosen}
        options={[{value: '', label: allSprites}, ...[...sprites].map(name => ({value: name, label: name}))]}
        onChange={sprite => change({sprite})}
      />
    </>
  );
}
