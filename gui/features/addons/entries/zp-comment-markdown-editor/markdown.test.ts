/*
 * Compares what the Markdown reader makes of short texts with a compact markup. The writer prints
 * tags and addresses but leaves out other attributes.
 */
import {expect, it} from 'vitest';
import {readMarkdown, type Piece} from './markdown';

const write = (pieces: Array<Piece | string>): string =>
  pieces
    .map(piece => {
      // Typed signs are escaped so that they can't be mistaken for elements.
      if (typeof piece === 'string') return piece.replaceAll('<', '&lt;');
      const {tag, attributes = {}, children} = piece;
      const address = attributes.href ?? attributes.src;
      return `<${tag}${address ? ` ${address}` : ''}>${write(children)}${children.length ? `</${tag}>` : ''}`;
    })
    .join('');

// The rows also pin down less obvious results: text between two list items stays inside the list,
// stars in an address survive, and an address of another kind leaves the link as it was typed.
it.each([
  ['a **b** *c* ***d***', 'a <strong>b</strong> <em>c</em> <strong><em>d</em></strong>'],
  ['# Waves\n> calm', '<h1>Waves</h1><br><blockquote>calm</blockquote>'],
  ['~~a~~ __b__ `c`', '<del>a</del> <u>b</u> <code>c</code>'],
  ['---', '<hr>'],
  ['- a\n\nb\n* c', '<ul><li>a</li><br><br>b<br><li>c</li></ul>'],
  ['<b>no</b> 你好', '&lt;b>no&lt;/b> 你好'],
  ['[here](https://a.b/x*y*z)', '<a https://a.b/x*y*z>here</a>'],
  ['[here](javascript:alert(1))', '[here](javascript:alert(1))'],
  ['![a](https://a.b/c.png)', '<img https://a.b/c.png>']
])('%j', (text, shown) => {
  expect(write(readMarkdown(text))).toBe(shown);
});
