/*
 * Shows the project's marks: a sum over the skills and, for each skill, a row of dots and one
 * hint. The marks come from markProject, which is given the targets of the VM, while the passed
 * statistics serve only as the signal to compute them again. A mark is used in three ways: as a
 * part of the sum, as the number of filled dots and as the index of the hint.
 */
import {useMemo} from 'react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import {useVm} from '../../base/reducers/app-state';
import {markProject, MOST, skills, type Skill} from './marks';
import type {PageProps} from './pages';
import styles from './marks-page.module.css';

/**
 * The keys are the skills, as the page looks up names[skill] for each entry of skills. A new skill
 * needs a name here and a row of hints below.
 */
const names = defineMessages({
  abstraction: {id: 'project-marks/abstraction', defaultMessage: 'Abstraction'},
  parallelism: {id: 'project-marks/parallelism', defaultMessage: 'Parallelism'},
  logic: {id: 'project-marks/logic', defaultMessage: 'Logic'},
  synchronization: {id: 'project-marks/synchronization', defaultMessage: 'Synchronization'},
  flow: {id: 'project-marks/flow', defaultMessage: 'Flow control'},
  interactivity: {id: 'project-marks/interactivity', defaultMessage: 'Interactivity'},
  data: {id: 'project-marks/data', defaultMessage: 'Data'}
});

/** What would earn the next point; and last, what earned all of them. */
const hints: Record<Skill, readonly MessageDescriptor[]> = {
  abstraction: [
    {id: 'project-marks/abstraction-1', defaultMessage: 'Next: give several sprites scripts.'},
    {id: 'project-marks/abstraction-2', defaultMessage: 'Next: make a block of your own.'},
    {id: 'project-marks/abstraction-3', defaultMessage: 'Next: use clones.'},
    {id: 'project-marks/abstraction-all', defaultMessage: 'Clones do the same work many times.'}
  ],
  parallelism: [
    {id: 'project-marks/parallelism-1', defaultMessage: 'Next: start two scripts with the green flag.'},
    {id: 'project-marks/parallelism-2', defaultMessage: 'Next: start two scripts with one key or click.'},
    {id: 'project-marks/parallelism-3', defaultMessage: 'Next: start two scripts with one message.'},
    {id: 'project-marks/parallelism-all', defaultMessage: 'Several scripts start with one message.'}
  ],
  logic: [
    {id: 'project-marks/logic-1', defaultMessage: 'Next: do something only if it applies.'},
    {id: 'project-marks/logic-2', defaultMessage: 'Next: say what happens otherwise.'},
    {id: 'project-marks/logic-3', defaultMessage: 'Next: join conditions with “and”, “or” or “not”.'},
    {id: 'project-marks/logic-all', defaultMessage: 'Conditions with “and”, “or” and “not”.'}
  ],
  synchronization: [
    {id: 'project-marks/synchronization-1', defaultMessage: 'Next: wait for a moment.'},
    {id: 'project-marks/synchronization-2', defaultMessage: 'Next: send a message.'},
    {id: 'project-marks/synchronization-3', defaultMessage: 'Next: wait until something is true.'},
    {id: 'project-marks/synchronization-all', defaultMessage: 'Scripts wait for each other.'}
  ],
  flow: [
    {id: 'project-marks/flow-1', defaultMessage: 'Next: put several blocks below each other.'},
    {id: 'project-marks/flow-2', defaultMessage: 'Next: repeat something.'},
    {id: 'project-marks/flow-3', defaultMessage: 'Next: a loop that ends by itself.'},
    {id: 'project-marks/flow-all', defaultMessage: 'Loops end when it is time.'}
  ],
  interactivity: [
    {id: 'project-marks/interactivity-1', defaultMessage: 'Next: start with the green flag.'},
    {id: 'project-marks/interactivity-2', defaultMessage: 'Next: react to keys, clicks or answers.'},
    {id: 'project-marks/interactivity-3', defaultMessage: 'Next: react to loudness or the camera.'},
    {id: 'project-marks/interactivity-all', defaultMessage: 'The project hears or sees its player.'}
  ],
  data: [
    {id: 'project-marks/data-1', defaultMessage: 'Next: change the place or look of a sprite.'},
    {id: 'project-marks/data-2', defaultMessage: 'Next: keep a value in a variable.'},
    {id: 'project-marks/data-3', defaultMessage: 'Next: keep several values in a list.'},
    {id: 'project-marks/data-all', defaultMessage: 'Lists keep many values.'}
  ]
};

/** How far the project's code goes in seven skills. */
export function MarksPage({statistics}: PageProps) {
  // The targets are reached through this object, which stays the same when something inside them
  // is edited, so vm alone could not renew the marks. The statistics among the dependencies make
  // up for that. They have to be set, since the marks are indexed right afterwards.
  const vm = useVm();
  // They are collected anew with every change of the project.
  const marks = useMemo(() => statistics && markProject(vm.runtime.targets), [vm, statistics]);
  // Skills weigh the same: each adds its mark once, and the highest possible sum is MOST times the
  // number of skills.
  const sum = skills.reduce((total, skill) => total + marks[skill], 0);
  // The dots are counted from 0, so a mark of 2 fills dots 0 and 1. The same mark picks the hint:
  // 0 gives the first, which tells how to earn the first point, and 3 gives the fourth and last.
  // With four hints per skill, a mark has to be a whole number from 0 to 3, and a higher MOST
  // would need more hints.
  return (
    <>
      <b className={styles.sum}>{`${sum} / ${MOST * skills.length}`}</b>
      <ul className={styles.marks}>
        {skills.map(skill => (
          <li key={skill}>
            <b>
              <FormattedMessage {...names[skill]} />
            </b>
            <span className={styles.dots} role="img" aria-label={`${marks[skill]} / ${MOST}`}>
              {Array.from({length: MOST}, (_, i) => (
                <i key={i} data-is-earned={i < marks[skill]} />
              ))}
            </span>
            <p>
              <FormattedMessage {...hints[skill][marks[skill]]} />
            </p>
          </li>
        ))}
      </ul>
    </>
  );
}
