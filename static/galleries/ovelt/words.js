// Registers a Words extension with blocks that pick a word, count words, reverse a text and
// shuffle its letters. The methods are stateless and convert their arguments themselves, since a
// block may be handed any value; getInfo ties each one to its block by opcode.
(Scratch => {
  'use strict';

  const {translate} = Scratch;
  translate.setup({
    'zh-cn': {
      _Words: '词语',
      '_word [INDEX] of [TEXT]': '[TEXT] 的第 [INDEX] 个词',
      '_number of words in [TEXT]': '[TEXT] 中的词数',
      '_[TEXT] backwards': '倒过来的 [TEXT]',
      '_mix the letters of [TEXT]': '打乱 [TEXT] 的字母'
    }
  });

  const text = defaultValue => ({type: Scratch.ArgumentType.STRING, defaultValue});
  // Spaces at either end would leave empty strings in the split, which the filter drops, so a
  // blank text has 0 words.
  const wordsOf = value => Scratch.Cast.toString(value).split(/\s+/).filter(Boolean);

  class Words {
    getInfo() {
      const {REPORTER} = Scratch.BlockType;
      return {
        id: 'oveltwords',
        name: translate('Words'),
        color1: '#7c5bd0',
        blocks: [
          {opcode: 'word', blockType: REPORTER, text: translate('word [INDEX] of [TEXT]'),
            arguments: {INDEX: {type: Scratch.ArgumentType.NUMBER, defaultValue: 1}, TEXT: text('once upon a time')}},
          {opcode: 'count', blockType: REPORTER, text: translate('number of words in [TEXT]'), arguments: {TEXT: text('once upon a time')}},
          {opcode: 'reverse', blockType: REPORTER, text: translate('[TEXT] backwards'), arguments: {TEXT: text('drawer')}},
          {opcode: 'shuffle', blockType: REPORTER, text: translate('mix the letters of [TEXT]'), arguments: {TEXT: text('riddle')}}
        ]
      };
    }

    word({INDEX, TEXT}) {
      // Blocks count from 1. Positions such as 0, 1.5 or one past the end find nothing and give an
      // empty text.
      return wordsOf(TEXT)[Scratch.Cast.toNumber(INDEX) - 1] ?? '';
    }

    count({TEXT}) {
      return wordsOf(TEXT).length;
    }

    reverse({TEXT}) {
      // Spreading splits by code point, so an emoji stored as two units isn't torn apart.
      return [...Scratch.Cast.toString(TEXT)].reverse().join('');
    }

    shuffle({TEXT}) {
      const letters = [...Scratch.Cast.toString(TEXT)];
      // Fisher-Yates shuffle: each position from the end swaps with a random one up to and
      // including itself, so a letter may also stay put.
      for (let i = letters.length - 1; i > 0; i--) {
        const other = Math.floor(Math.random() * (i + 1));
        [letters[i], letters[other]] = [letters[other], letters[i]];
      }
      return letters.join('');
    }
  }

  Scratch.extensions.register(new Words());
})(Scratch);
