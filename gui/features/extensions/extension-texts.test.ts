/*
 * Walks through what each built-in extension says about itself and collects the texts whose
 * Chinese version is missing or names other inputs than the default text.
 */
import {expect, it} from 'vitest';
import {setMessages} from '../../../common/format-descriptor';
import {builtinExtensionLoaders} from '../../../vm/extensions/builtin-table';
import {VM} from '../../../vm/virtual-machine';
import {messagesOf} from '../../../ui/locales/catalogue';

it('says the blocks of all extensions in Chinese too, with the same inputs', () => {
  const chinese = messagesOf('zh-cn');
  const {runtime} = new VM();
  const wrong: unknown[] = [];
  // Sorted, because a translation may change the order: "[B] of [A]" and "[A] [B]" both give
  // "[A],[B]".
  const inputs = (text = ''): string => (text.match(/\[\w+]/g) ?? []).sort().join();
  // Texts that are put together ask for their parts.
  setMessages(
    'zh-cn',
    new Proxy(chinese, {
      getOwnPropertyDescriptor(target, id) {
        if (!Object.hasOwn(target, id)) wrong.push(id);
        return Reflect.getOwnPropertyDescriptor(target, id);
      }
    })
  );
  const visit = (value: any): void => {
    if (typeof value !== 'object' || value === null) return;
    // An absent translation counts as "[MISSING]", so it differs even from a default text without
    // inputs.
    if (value.id && value.default && inputs(chinese[value.id] ?? '[MISSING]') !== inputs(value.default))
      wrong.push(value);
    Object.values(value).forEach(visit);
  };
  for (const load of Object.values(builtinExtensionLoaders)) visit(new (load())(runtime).getInfo());
  setMessages('en', {});
  expect(wrong).toEqual([]);
});
