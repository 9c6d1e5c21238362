/*
 * Shows a form over the stage when the runtime emits `QUESTION`, and sends what was typed back as
 * `ANSWER`. The layer itself stays in place; a form inside it means that a question is open. A new
 * question replaces the form before it, and null takes it away without an answer.
 */
import type {VM} from '../../vm/virtual-machine';
import styles from '../question.module.css';
import {element} from './element';
import {translate} from './texts';

const submitText = {id: 'gui.question.submit', defaultMessage: 'Answer'};

/** Asks what a script wants to know. The answered element is there while a question is open. */
export function createQuestionBox(vm: VM): HTMLElement {
  const layer = element('div', {className: 'sc-question'});
  const ask = (question: string | null): void => {
    if (question === null) {
      layer.replaceChildren();
      return;
    }
    const title = translate(submitText);
    const input = element('input', {autocomplete: 'off', 'aria-label': question || title});
    const submit = element('button', {
      type: 'submit',
      className: styles['question-submit-button'],
      textContent: '✓',
      title,
      'aria-label': title
    });
    const form = element('form', {className: styles['question-wrapper']});
    // An empty question still opens the form, without a label; the field is then named after the
    // button.
    if (question) form.append(element('div', {className: styles['question-label'], textContent: question}));
    form.append(element('div', {className: styles['question-input']}, input, submit));
    form.addEventListener('submit', event => {
      // Without this the browser would submit the form itself and leave the page.
      event.preventDefault();
      layer.replaceChildren();
      // The next question may come before this call returns.
      vm.runtime.emit('ANSWER', input.value);
    });
    layer.replaceChildren(form);
    input.focus();
  };
  vm.runtime.on('QUESTION', ask);
  return layer;
}
