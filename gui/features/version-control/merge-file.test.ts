/*
 * Pins down how a source is merged from ours, the common base and theirs. A small wrapper turns
 * each merge into one string, marked in front when a conflict is left, so that most cases are
 * plain comparisons of text. The cases cover declared values, costumes and sounds, headers, whole
 * scripts, ids and spacing, and also what has to stay a conflict for the user to decide. The last
 * one skips the merge and tests how typed text takes over the project's present values.
 */
import {expect, it} from 'vitest';
import {takeValues} from './declared-values';
import {mergeFile} from './merge-file';

/**
 * The labels 'a' and 'b' turn up in the conflict markers. A conflict adds a first line of its own,
 * so a test that expects plain text fails when one is left.
 */
const merge = (ours: string, base: string, theirs: string, path = 'Cat/main.plinken'): string => {
  const {text, hasConflict} = mergeFile(path, ours, base, theirs, {ours: 'a', theirs: 'b'});
  return hasConflict ? `conflict\n${text}` : text;
};
const costume = (name: string): string => `costume "${name}" file "assets/${name}.svg" center 1,2;`;
/**
 * Replaces the first semicolon, which is the one that ends the line.
 */
const wearing = (name: string): string => costume(name).replace(';', ' current;');

it.each([
  ['a variable', 'var a = 1 id "a";', 'var a = 2 id "a";', 'var a = 3 id "a";', 'var a = 2 id "a";'],
  [
    'a list',
    'var a = [";"] id "a";',
    'var a = [";"] id "a";',
    'var a = [1, " id "] id "a";',
    'var a = [1, " id "] id "a";'
  ],
  [
    'places and a rotation style',
    'sprite "Cat" layer 1;',
    'sprite "Cat" at 5,5 hidden layer 1;',
    'sprite "Cat" at 9,9 rotation "left-right" layer 2;',
    'sprite "Cat" at 5,5 hidden rotation "left-right" layer 2;'
  ],
  ['a name', 'sprite "Cat" at 1,1;', 'sprite "Cat";', 'sprite "Tom" at 1,1;', 'sprite "Tom";'],
  ['the stage', 'stage tempo 30;', 'stage volume 5 tempo 30;', 'stage video off;', 'stage volume 5 video off;'],
  [
    'a monitor',
    'watch var "a" at 5,5;',
    'watch var "a" at 6,6;',
    'watch var "a" large at 5,5;',
    'watch var "a" large at 6,6;'
  ],
  [
    'monitors of one name',
    'watch var "a" at 5,5 id "b";',
    'watch var "a" at 6,6 id "b";',
    'watch var "a" hidden;\nwatch var "a" at 5,5 id "b";',
    'watch var "a" hidden;\nwatch var "a" at 6,6 id "b";'
  ],
  ['a monitor that is gone', 'watch var "a" at 5,5;\nx', 'watch var "a" at 6,6;\nx', 'x', 'x'],
  [
    'costumes',
    [costume('a'), wearing('b'), costume('c')].join('\n'),
    [costume('a'), costume('b'), wearing('c')].join('\n'),
    [wearing('a'), costume('b').replace('1,2', '3,4'), costume('c')].join('\n'),
    [costume('a'), costume('b').replace('1,2', '3,4'), wearing('c')].join('\n')
  ]
])('merges what two have done with %s', (_, base, ours, theirs, merged) => {
  // These rows begin with the base, unlike the later tables. Ours also changes the line right
  // below the declaration, so a plain line merge would see neighbouring lines changed on both
  // sides. Values have to be settled before that. Each part of a declaration is settled by itself,
  // and where both changed the same part ours stays: a variable that goes from 1 to 2 and to 3
  // ends as 2.
  expect(merge(`${ours}\nours\nx`, `${base}\nbase\nx`, `${theirs}\nbase\nx`)).toBe(`${merged}\nours\nx`);
});

const sound = (name: string): string => `sound "${name}" file "assets/${name}.wav";`;
const list = (...lines: string[]): string => ['sprite "Cat";', ...lines, 'show'].join('\n');

it.each([
  ['added', ['a', 'x', 'b', 's', 't', 'u'], ['a', 'x', 's', 't'], ['a', 'b', 's', 'u']],
  ['deleted, moved and added', ['c', 'b', 'x', 's'], ['b', 'c', 'x', 's'], ['c', 'a', 'b']],
  ['put between others', ['a', 'x', 'b', 'y', 'c'], ['a', 'b', 'y', 'c'], ['a', 'x', 'b', 'c']]
])('joins the costumes and sounds that two have %s', (_, merged, ours, theirs) => {
  // The names s, t and u become sounds, all others costumes. Sounds come after the costumes in the
  // result.
  const lines = (names: string[]): string[] => names.map(name => (name > 'r' && name < 'v' ? sound : costume)(name));
  // The base follows from the length of the result: six names mean the row of additions, which
  // starts from a and s. In the second row only theirs has reordered b and c, so its order c, a, b
  // leads; a then drops out because ours deleted it, and x and s follow.
  const base = merged.length === 6 ? ['a', 's'] : ['a', 'b', 'c'];
  expect(merge(list(...lines(ours)), list(...lines(base)), list(...lines(theirs)))).toBe(list(...lines(merged)));
});

it('leaves a costume to the user that both have changed', () => {
  const [a, b, c] = [3, 4, 5].map(x => costume('a').replace('1,2', `${x},2`));
  // Only the costume with three different centers stands between markers. The added x is put into
  // all three texts beforehand and so stays outside the conflict.
  expect(merge(list(b, costume('x')), list(a), list(c))).toBe(
    `conflict\n${list('<<<<<<< a', b, '=======', c, '>>>>>>> b', costume('x'))}`
  );
});

it.each([
  ['without one', '', '', ''],
  ['with one', 'Cat', 'Dog', 'Dog'],
  ['with one of his own', 'Tom', 'Dog', 'Tom'],
  ['with one beside a text without', 'Tom', '', 'Tom']
])('leaves the header to nobody whose text is %s', (_, ours, theirs, merged) => {
  const text = (name: string, step: string): string =>
    `${name && `/**\n * target: ${name}\n * targetId: 1\n */\n\n`}${step};\n`;
  // The base has the header of Cat. Ours is kept if it differs from that or is absent; if it is
  // still Cat, the header of theirs replaces it, provided there is one.
  expect(merge(text(ours, 'typed'), text('Cat', 'show'), text(theirs, 'show'))).toBe(text(merged, 'typed'));
  const place = '/**\n * hatOpcode: a\n * pos: 1,2\n */\n';
  // A comment that tells the place of a script is no file header. It is merged like other text, so
  // what ours added stays.
  expect(merge(`${place}show\n\na`, 'show\n\na', 'show\n\nb')).toBe(`${place}show\n\nb`);
});

const script = (head: string, step: string): string => `\n${head} {\n  ${step};\n}`;
/**
 * The first has neither a place nor a line break at its end, as people may type it. The others
 * have both, and differ from each other in one step only.
 */
const [typed, dragged, other] = [
  script('when flag', 'move 1'),
  `${script('script at 1,2', 'turn 2')}\n`,
  `${script('script at 1,2', 'turn 3')}\n`
];

it.each([
  ['what both have added', typed, dragged, `${typed}\n${dragged}`],
  ['what stands in one line', '\ndef @a() { hide }', dragged, `\ndef @a() { hide }\n${dragged}`],
  ['no script twice', dragged, other, 'conflict'],
  [
    'what both have typed',
    `\nvar a = 5\n${script('when flag', 'a = 1').trim()}\n`,
    `${script('when flag', 'turn 2')}\n`,
    `\nvar a = 5\n${script('when flag', 'a = 1').trim()}\n${script('when flag', 'turn 2')}\n`
  ],
  [
    'what both have typed and the project has put at one place',
    `${script('when flag at 500,0', 'move 1')}\n`,
    `${script('when flag at 500,0', 'turn 2')}\n`,
    `${script('when flag at 500,0', 'move 1')}\n${script('when flag', 'turn 2')}\n`
  ],
  [
    'what both have put at one place',
    dragged,
    `${script('script at 1,2', 'show')}\n`,
    `${dragged}${script('script', 'show')}\n`
  ],
  [
    'one that has only got a place',
    typed,
    `${script('when flag at 5,0', 'move 1')}\n${dragged}`,
    `${script('when flag at 5,0', 'move 1')}\n${dragged}`
  ],
  ['variables', '\nvar a = 1 id "a";', '\nvar b = 1 id "b";', '\nvar a = 1 id "a";\nvar b = 1 id "b";'],
  [
    'our variables and lists of those with one name',
    '\nvar a = 1 id "a";\nvar l = [] id "l";\nwatch var "a" at 5,5;',
    '\nvar a = 2 id "b";\nvar b = 1 id "c";\nvar l = ["x"] id "m";\nwatch var "a" hidden;',
    '\nvar a = 1 id "a";\nvar l = [] id "l";\nwatch var "a" at 5,5;\nvar b = 1 id "c";'
  ],
  ['no list and variable with one name', '\nvar a = 1 id "a";', '\nvar a = [] id "b";', 'conflict']
])('keeps of scripts and variables %s', (_, ours, theirs, merged) => {
  const base = 'sprite "Cat";\n\nwhen flag at 0,0 {\n  show;\n}\n';
  // Both sides append to the same base, and ours comes first. Given a string, toMatch looks for it
  // within the result; the pattern asks only for a conflict. At one and the same place, turn 2 and
  // turn 3 count as two versions of one script and conflict, while turn 2 and show are two
  // scripts, of which the second loses its place.
  expect(merge(base + ours, base, base + theirs)).toMatch(merged === 'conflict' ? /^conflict/ : base + merged);
});

it('keeps new scripts of both also where a text ends without an empty line', () => {
  const former = `show;\n${script('when flag at 0,0', 'a')}\n`;
  const ours = (head: string): string => `show;\n${script(head, 'a')}${typed}`;
  // Besides the empty line between the new scripts, the typed head gets back the place 0,0 that
  // the base has for it.
  expect(merge(ours('when flag'), former, former + dragged)).toBe(`${ours('when flag at 0,0')}\n${dragged}`);
});

it('takes the place that the project gives a typed script for no change', () => {
  const text = (...scripts: string[]): string => ['sprite "Cat";', ...scripts, ''].join('\n');
  // Takes the semicolon from the step move 10, as someone might type it.
  const walk = (head: string, step = 'move 10'): string => `${script(head, step)}`.replace('10;', '10');
  // The brace within the quotes must not be taken for the start of the body.
  const [left, right] = ['when flag at 0,0', 'def @go() "{go" at 500,0'];
  const project = text(script(left, 'show'), script(right, 'move 10'));
  const typedText = text(walk('when flag', 'show'), walk('def @go() "{go"'), script('when flag', 'typed'));
  const dragged = project.replace('show', 'hide');
  // Both typed scripts get their places back. The first takes hide from theirs; the second, which
  // theirs left alone, keeps its missing semicolon.
  expect(merge(typedText, project, dragged)).toBe(
    text(script(left, 'hide'), walk(right), script('when flag', 'typed'))
  );
});

it('takes other spaces for no change', () => {
  const text = (...steps: string[]): string => ['when flag at 0,0 {', ...steps, '}', ''].join('\n');
  const typedText = text('    move 10', '    show');
  // Without indentation and closing semicolons ours equals the base, so the lines of theirs are
  // taken as they stand, spaces included.
  expect(merge(typedText, text('  move 10;', '  show;'), text('  move 20;', '  show;'))).toBe(
    text('  move 20;', '  show;')
  );
});

it.each([
  [
    'has moved and the other one has changed',
    [script('when flag at 5,5', 'show'), script('when clone at 9,9', 'stop')],
    [script('when flag at 0,0', 'hide'), script('when clone at 9,9', 'stop')],
    [script('when flag at 5,5', 'hide'), script('when clone at 9,9', 'stop')]
  ],
  [
    'has deleted beside one that the other has changed',
    [script('when clone at 9,9', 'stop')],
    [script('when flag at 0,0', 'show'), script('when clone at 9,9', 'hide')],
    [script('when clone at 9,9', 'hide')]
  ],
  [
    'has typed in one line, and others have followed',
    [script('when flag at 0,0', 'show'), '\nwhen clone at 9,9 { stop }', script('when flag at 1,1', 'a')],
    [script('when flag at 0,0', 'show'), script('when clone at 9,9', 'stop'), script('when flag at 2,2', 'b')],
    [
      script('when flag at 0,0', 'show'),
      '\nwhen clone at 9,9 { stop }',
      script('when flag at 1,1', 'a'),
      script('when flag at 2,2', 'b')
    ]
  ]
])('merges scripts of which one %s', (_, ours, theirs, merged) => {
  const base = [script('when flag at 0,0', 'show'), script('when clone at 9,9', 'stop')];
  const text = (scripts: string[]): string => ['sprite "Cat";', ...scripts, ''].join('\n');
  expect(merge(text(ours), text(base), text(theirs))).toBe(text(merged));
  // Swapping the sides must give the same result. The row with a script in one line is left out,
  // as there the order of the added scripts depends on which side is ours.
  if (!merged[1]?.includes('{ ')) expect(merge(text(theirs), text(base), text(ours))).toBe(text(merged));
});

it('takes ids of variables for no change', () => {
  const text = (id: string, ...more: string[]): string =>
    [`var a = 1 id "${id}";`, ...more, '', costume('a')].join('\n');
  const [b, c] = ['b', 'c'].map(name => `var ${name} = 1 id "${name}";`);
  // Theirs has another id for the same variable, which must not count as a change: ours stays, and
  // the new b and c both follow.
  expect(merge(text('1', b), text('1'), text('2', c))).toBe(text('1', b, c));
});

it('puts the first variables of both into one list, as the project does', () => {
  const text = (...variables: string[]): string => ['sprite "Cat";', ...variables, costume('a')].join('\n\n');
  // The two variables end up in adjacent lines, without the empty line that separates the other
  // parts.
  expect(merge(text('var a = 1;'), text(), text('var b = 1;'))).toBe(text('var a = 1;\nvar b = 1;'));
});

it('leaves the steps of one script to the user that both have added', () => {
  const steps = (...names: string[]): string => ['when flag {', ...names.map(name => `  ${name};`), '}'].join('\n');
  // Unlike new scripts, new steps at one spot of the same script are not put one after the other,
  // since their order would change what the script does.
  expect(merge(steps('show', 'a'), steps('show'), steps('show', 'b'))).toMatch(/^conflict/);
});

it('takes the values of the project where nobody has typed others', () => {
  const typed = 'sprite "Cat" at 0,0 size 50;\nvar list = [];\nvar a = 5;\nsay 1;';
  // Undoes two edits, so the size of 50 and the value 5 are what the user has typed since.
  const base = typed.replace('a = 5', 'a = 4').replace(' size 50', '');
  const former = 'sprite "Cat" layer 1;\nvar list = [] id "list";\nvar a = 4 id "a";';
  const now = 'sprite "Cat" at 7,8 size 80 layer 1;\nvar list = [1,2] id "list";\nvar a = 9 id "a";';
  // What was typed wins over the project: size 50 over 80, and 5 over 9. The untouched place and
  // list take the present 7,8 and [1,2], while the layer and the ids, absent from the typed text,
  // are not added.
  expect(takeValues({text: typed, base}, {text: now, base: former})).toBe(
    'sprite "Cat" at 7,8 size 50;\nvar list = [1,2];\nvar a = 5;\nsay 1;'
  );
});
