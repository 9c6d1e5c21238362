import {Check} from 'lucide-react';
import {useCallback, useEffect, useRef, useState} from 'react';
import {flushSync} from 'react-dom';
import {useIntl} from 'react-intl';
import type {VM} from '../../../vm/virtual-machine';
import type {StageDimensions} from './stage-dimensions';
import styles from '../../../player/question.module.css';

/** The question that a script waits for, also one that was asked while the stage was hidden. Null: there is none. */
export function useQuestion(vm: VM): [question: string | null, answer: (text: string) => void] {
  const [question, setQuestion] = useState<string | null>(null);
  useEffect(() => {
    vm.runtime.on('QUESTION', setQuestion);
    return () => void vm.runtime.off('QUESTION', setQuestion);
  }, [vm]);
  const answer = useCallback(
    (text: string) => {
      // The next question may come before the call returns, and has a box of its own.
      flushSync(() => setQuestion(null));
      vm.runtime.emit('ANSWER', text);
    },
    [vm]
  );
  return [question, answer];
}

/** A smaller box could not be read. */
const SMALLEST_SCALE = 0.75;

interface QuestionProps {
  question: string;
  stage: StageDimensions;
  onQuestionAnswered: (answer: string) => void;
}

export function Question({question, stage, onQuestionAnswered}: QuestionProps) {
  const [answer, setAnswer] = useState('');
  const intl = useIntl();
  const submit = intl.formatMessage({id: 'gui.question.submit', defaultMessage: 'Answer'});
  const field = useRef<HTMLInputElement>(null);
  // The button that enlarges the stage takes the focus.
  useEffect(() => {
    if (!document.activeElement?.matches('input, textarea')) field.current?.focus();
  }, [stage.width]);
  const scale = Math.max(SMALLEST_SCALE, stage.width / stage.widthDefault);
  return (
    <form
      className={styles['question-wrapper']}
      style={{width: stage.width / scale, transform: `scale(${scale})`}}
      onSubmit={event => {
        event.preventDefault();
        onQuestionAnswered(answer);
      }}
    >
      {question && (
        <label className={styles['question-label']} htmlFor="stage-question">
          {question}
        </label>
      )}
      <div className={styles['question-input']}>
        <input
          ref={field}
          id="stage-question"
          aria-label={question || submit}
          autoComplete="off"
          autoFocus
          value={answer}
          onChange={event => setAnswer(event.target.value)}
        />
        <button type="submit" className={styles['question-submit-button']} title={submit} aria-label={submit}>
          <Check size={18} strokeWidth={3} />
        </button>
      </div>
    </form>
  );
}
