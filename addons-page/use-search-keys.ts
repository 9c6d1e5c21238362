/*
 * Listens for keydown on the body while the component is mounted and moves the focus to the given
 * input.
 */
import {useEffect, type RefObject} from 'react';
import {keyName} from '../ui/commands/key-strings';

/** Typing anywhere searches, and so does Ctrl+F. */
export function useSearchKeys(input: RefObject<HTMLInputElement | null>): void {
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      const {key, ctrlKey, metaKey, altKey, target} = event;
      // Once the input has the focus, Ctrl+F is left to the browser, so a second press can open
      // its own search.
      const isFind = (ctrlKey || metaKey) && keyName(event) === 'f' && document.activeElement !== input.current;
      // Named keys such as "Enter" are longer than one character. A space keeps scrolling the
      // page, and another target than the body means that some control is using the key.
      const isText = !ctrlKey && !metaKey && !altKey && key.length === 1 && key !== ' ' && target === document.body;
      if (isFind) event.preventDefault();
      // The focus moves during keydown, before the character is inserted, so the first letter
      // typed lands in the input too.
      if (isFind || isText) input.current!.focus();
    };
    document.body.addEventListener('keydown', press);
    return () => document.body.removeEventListener('keydown', press);
  }, [input]);
}
