import {expect, it} from 'vitest';
// @ts-expect-error A tool without types.
import {argumentsOf, collectMessages, translations} from '../../tools/messages.mjs';

it('says everything in Chinese too, with the same values in it', () => {
  const chinese: Map<string, string> = translations('zh-cn');
  const wrong = [...collectMessages() as Map<string, {text: string}>].filter(([id, {text}]) => {
    const translated = chinese.get(id);
    return translated === undefined || argumentsOf(translated).some((name: string) =>
      !argumentsOf(text).includes(name));
  });
  expect(wrong).toEqual([]);
});
