/*
 * Shows chosen project counts in a menu bar button that opens the complexity analysis. Settings
 * decide which counts appear, and VM events decide when they are read again. Counting is put off
 * to idle time, and a newer event cancels a count that is still waiting, so a quick burst of edits
 * leads to one count after it ends.
 */
import {useEffect, useState} from 'react';
import {useIntl} from 'react-intl';
import {getMenuBarSetting, subscribeMenuBarSettings} from '../../../ui/preferences/menu-bar-settings';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {openModal} from '../../base/reducers/modals';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import {collectProjectStatistics, countParts} from './statistics';
import {texts} from './texts';

/** After the last edit; then the page's next idle moment is awaited. */
const PAUSE = 500;
/**
 * In milliseconds. A busy page may not become idle for long, so the count is then run after this
 * time anyway.
 */
const LONGEST_WAIT = 2000;

const shown = () => ({
  blocks: getMenuBarSetting('show_block_count'),
  costumes: getMenuBarSetting('show_costume_count'),
  sounds: getMenuBarSetting('show_sound_count'),
  score: getMenuBarSetting('show_complexity_score')
});

/** The score takes a look at every script. */
const read = ({runtime}: VM, hasScore: boolean) =>
  hasScore ? collectProjectStatistics(runtime) : {...countParts(runtime), complexityScore: 0};

/** How large the project is, in one line of the menu bar. */
export function BlockCountItem() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const [parts, setParts] = useState(shown);
  const [counts, setCounts] = useState(() => read(vm, parts.score));
  useEffect(() => subscribeMenuBarSettings(() => setParts(shown())), []);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    let idle = 0;
    const stop = (): void => {
      clearTimeout(timer);
      cancelIdleCallback(idle);
    };
    const count = (): void => {
      stop();
      idle = requestIdleCallback(() => setCounts(read(vm, parts.score)), {timeout: LONGEST_WAIT});
    };
    // Each edit starts the pause again: with edits at 0 and 300 ms, the count is requested at 800
    // ms.
    const countLater = (): void => {
      stop();
      timer = setTimeout(count, PAUSE);
    };
    // When the score has just been switched on, counts still holds the 0 that read gave without
    // it.
    if (parts.score) countLater();
    vm.on('PROJECT_LOADED', count);
    vm.on('PROJECT_CHANGED', countLater);
    return () => {
      stop();
      vm.off('PROJECT_LOADED', count);
      vm.off('PROJECT_CHANGED', countLater);
    };
  }, [vm, parts.score]);

  // A hidden part is false and is filtered out. With all four hidden the summary is empty, and the
  // button falls back to its short label.
  const summary = [
    parts.blocks && formatMessage(texts.blocks, {num: counts.blockCount}),
    parts.costumes && formatMessage(texts.costumes, {num: counts.costumeCount}),
    parts.sounds && formatMessage(texts.sounds, {num: counts.soundCount}),
    parts.score &&
      formatMessage(
        {id: 'block-count/complexity-menu', defaultMessage: 'Complexity {score}'},
        {score: counts.complexityScore}
      )
  ]
    .filter(Boolean)
    .join(' · ');
  return (
    <div className={barStyles['menu-bar-item']} data-vn-item="block-count">
      <button
        type="button"
        className={barStyles.opener}
        title={formatMessage({id: 'block-count/open-analysis', defaultMessage: 'Open project complexity analysis'})}
        onClick={() => dispatch(openModal('project-complexity'))}
      >
        {summary || formatMessage({id: 'block-count/analysis-short', defaultMessage: 'Analysis'})}
      </button>
    </div>
  );
}
