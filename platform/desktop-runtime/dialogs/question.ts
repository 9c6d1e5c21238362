/*
 * Puts a question with buttons into a small dialog and gives the index of the button that was
 * pressed. The height is first estimated from the length of the texts; once the page is built, it
 * reports its real height through 'fit'. Escape, or an end without an answer, counts as
 * question.dismissed.
 */
import type {Question} from '../api';
import type {BridgeLink} from '../bridge-link';
import {showDialog, type DialogHost} from './dialog';

const WIDTH = 440;

type Shown = Omit<Question, 'over' | 'until'>;

export async function ask(host: DialogHost, {over, until, ...question}: Question): Promise<number> {
  // Near enough that the window hardly moves when the page knows its height.
  const lines = (text = '', perLine: number): number =>
    text.split('\n').reduce((sum, line) => sum + Math.ceil(line.length / perLine), 0);
  // A message of 100 characters takes 3 lines and a detail of 60 takes 2, which gives 104 + 60 +
  // 36 = 200. A missing detail adds nothing.
  const height = 104 + 20 * Math.max(2, lines(question.message, 42)) + 18 * lines(question.detail, 56);
  const answer = await showDialog<number, Shown>(host, {
    over,
    title: question.title,
    content: {width: WIDTH, height: Math.min(600, height)},
    show: showQuestion,
    data: question,
    until
  });
  // Index 0 is a real answer, so only a missing one may fall back.
  return answer ?? question.dismissed;
}

function showQuestion(shell: BridgeLink, question: Shown): void {
  const icon = {info: 'info', warning: 'triangle-alert', error: 'circle-alert'}[question.kind];
  const form = document.createElement('main');
  form.className = 'question';
  form.setAttribute('role', 'alertdialog');
  form.style.setProperty('--tone', `var(--${question.kind})`);
  form.innerHTML = `<span class="mark"><svg aria-hidden="true"><use href="#${icon}"/></svg></span><h1></h1><div class="buttons"></div>`;
  const [title, buttons] = form.querySelectorAll<HTMLElement>('h1, .buttons');
  title.textContent = question.message;
  title.id = 'message';
  form.setAttribute('aria-labelledby', title.id);
  if (question.detail) {
    const detail = document.createElement('p');
    detail.textContent = question.detail;
    detail.id = 'detail';
    form.setAttribute('aria-describedby', detail.id);
    title.after(detail);
  }
  const answer = (index: number): void => void shell.call('done', index);
  // The first button is the main one and stands at the end, as in the application's windows.
  for (const [index, label] of [...question.buttons.entries()].reverse()) {
    const button = document.createElement('button');
    button.className = index === question.preferred ? 'button primary' : 'button';
    button.textContent = label;
    button.addEventListener('click', () => answer(index));
    buttons.append(button);
    // The form joins the document after this loop, and focus has no effect before that. The
    // microtask runs once it is there.
    if (index === question.preferred) queueMicrotask(() => button.focus());
  }
  addEventListener('keydown', event => {
    if (event.key === 'Escape') answer(question.dismissed);
  });
  document.body.append(form);
  void shell.call('fit', form.offsetHeight);
}
