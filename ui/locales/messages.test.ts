/*
 * Compares the translations with the English messages collected from the code. A translation may
 * leave out a value, but one that the English text lacks would never be filled.
 */
import {expect, it} from 'vitest';
// @ts-expect-error A tool without types.
import {argumentsOf, collectMessages, translations} from '../../tools/messages.mjs';

it('puts no other values into the texts of Classical Chinese', () => {
  const english: Map<string, {text: string}> = collectMessages();
  // Starts from the translations, so texts missing in `lzh` pass, as do ids that English does not
  // have.
  const wrong = [...(translations('lzh') as Map<string, string>)].filter(
    ([id, text]) =>
      english.has(id) && argumentsOf(text).some((name: string) => !argumentsOf(english.get(id)!.text).includes(name))
  );
  expect(wrong).toEqual([]);
});

it('says everything in Chinese too, with the same values in it', () => {
  const chinese: Map<string, string> = translations('zh-cn');
  // Starts from the English messages instead, so a missing translation fails too.
  const wrong = [...(collectMessages() as Map<string, {text: string}>)].filter(([id, {text}]) => {
    const translated = chinese.get(id);
    return (
      translated === undefined || argumentsOf(translated).some((name: string) => !argumentsOf(text).includes(name))
    );
  });
  expect(wrong).toEqual([]);
});
