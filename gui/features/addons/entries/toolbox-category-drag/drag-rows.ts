/** How long a category is held until it comes along. */
const HOLD = 500;
/** A drop further to the side than this changes nothing. */
const REACH = 100;
/** Near the edges the list scrolls. */
const EDGE = 40;
const STEP = 4;

const middleOf = ({left, width, top, height}: DOMRect): [x: number, y: number] => [left + width / 2, top + height / 2];

/**
 * Lets the user hold a row of the list and put it before another one. `drop` is told both. Answers what ends it.
 */
export function dragRows(list: HTMLElement, drop: (row: HTMLElement, before: HTMLElement) => void): () => void {
  let cancel = (): void => {};
  const press = (event: PointerEvent): void => {
    const row = (event.target as Element).closest<HTMLElement>('.blocklyTreeRow');
    if (!row || event.button !== 0) return;
    cancel();
    const {signal, abort} = makeController();
    const timer = setTimeout(() => {
      abort();
      cancel = carry(list, row, event, drop);
    }, HOLD);
    cancel = () => {
      clearTimeout(timer);
      abort();
    };
    const moved = ({clientX, clientY}: PointerEvent): void => {
      // A list that is scrolled by finger is not held.
      if (Math.hypot(clientX - event.clientX, clientY - event.clientY) > 10) cancel();
    };
    for (const type of ['pointerup', 'pointercancel'] as const) document.addEventListener(type, cancel, {signal});
    document.addEventListener('pointermove', moved, {signal});
  };
  list.addEventListener('pointerdown', press);
  return () => {
    cancel();
    list.removeEventListener('pointerdown', press);
  };
}

function makeController(): {signal: AbortSignal; abort: () => void} {
  const controller = new AbortController();
  return {signal: controller.signal, abort: () => controller.abort()};
}

function carry(
  list: HTMLElement,
  row: HTMLElement,
  start: PointerEvent,
  drop: (row: HTMLElement, before: HTMLElement) => void
): () => void {
  const {left, top, width, height} = row.getBoundingClientRect();
  const copy = row.cloneNode(true) as HTMLElement;
  copy.classList.add('kq-dragged-category');
  copy.dataset.dragger = 'true';
  copy.style.width = `${width}px`;
  const rows = [...list.querySelectorAll<HTMLElement>('.blocklyTreeRow')];
  // In two columns a row that makes way would cover another one.
  const isOneColumn = rows.every(one => one.offsetLeft === row.offsetLeft);
  const {signal, abort} = makeController();
  let target: HTMLElement | undefined;

  const follow = ({clientX, clientY}: PointerEvent): void => {
    copy.style.translate = `${clientX - start.clientX + left}px ${clientY - start.clientY + top}px`;
    const area = list.getBoundingClientRect();
    if (clientY < area.top + EDGE) list.scrollTop -= STEP;
    if (clientY > area.bottom - EDGE) list.scrollTop += STEP;
    for (const one of rows) one.style.translate = '';
    target = rows.find(one => {
      const [x, y] = middleOf(one.getBoundingClientRect());
      return one !== row && y > clientY && Math.abs(x - clientX) < REACH;
    });
    if (!target || !isOneColumn) return;
    for (let one: Element | null = target; one && one !== row; one = one.nextElementSibling) {
      (one as HTMLElement).style.translate = `0 ${height}px`;
    }
  };
  const end = (): void => {
    abort();
    copy.remove();
    row.style.opacity = '';
    for (const one of rows) one.style.translate = '';
  };
  row.style.opacity = '.5';
  document.body.append(copy);
  follow(start);
  document.addEventListener('pointermove', follow, {signal});
  document.addEventListener('pointercancel', end, {signal});
  document.addEventListener(
    'pointerup',
    () => {
      end();
      if (target) drop(row, target);
    },
    {signal}
  );
  return end;
}
