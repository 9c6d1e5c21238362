/*
 * Checks the parser from its text to its tree, and the bracket check and name suggestions on their
 * own. Most cases are tables of a text and one expected line: `statements` parses the text, and
 * `show` prints the tree compactly, so that nesting, input names and fields can be compared as one
 * string. Errors are printed into the same list, which makes an unexpected one fail the
 * comparison. Scripts, declarations and places are compared as objects, because the printed form
 * leaves them out.
 */
import {describe, expect, it, test} from 'vitest';
import {findSyntaxProblems, checkSyntax, PlinkenSyntaxError} from './bracket-check';
import {parseSource} from './parse-source';
import {suggestName} from './suggest-name';
import type {Argument, Callee, Statement, Value} from './syntax';

/** The tree in one line: `opcode(INPUT: value, FIELD=[text]) {branch}`. */
function show(node: Statement | Value): string {
  // Calls itself for nested nodes. Types without a case print only their type, so a definition
  // appears as `procDef` and its content has to be checked separately.
  switch (node.type) {
    case 'call':
      // Two shapes share the type `call`: the call itself, which has a callee, and the value that
      // wraps it and may carry the shadow mark. The wrapper prints what it holds.
      if (!('callee' in node)) return (node.shadow ? 'shadow ' : '') + show(node.value);
      return `${showCallee(node.callee)}(${node.args.map(showArgument).join(', ')})`;
    case 'number':
      return node.raw;
    case 'string':
    case 'boolean':
    case 'json':
    case 'array':
      return JSON.stringify(node.value);
    case 'null':
      return 'null';
    case 'ident':
      return node.name;
    case 'obscured':
      return `${show(node.active)} ?? ${show(node.shadow)}`;
    case 'var':
    case 'list':
    case 'broadcast':
    case 'arg':
      // An id follows behind `#`, and `?` marks a boolean argument: `list("a", "id")` prints as
      // `list a#id`, `arg("flag", "boolean")` as `arg flag?`.
      return `${node.type} ${node.name}${node.id === null ? '' : `#${node.id}`}${'bool' in node ? '?' : ''}`;
    case 'localDecl':
      return `local ${node.name} = ${show(node.value)}`;
    case 'commentDecl':
      return `// ${node.text}`;
    default:
      return node.type;
  }
}
/**
 * The printed form shows whether a call was settled: `motion_movesteps` is an opcode,
 * `motion.movesteps` is still a word and a method.
 */
function showCallee(callee: Callee): string {
  if (callee.type === 'procedureCall') return `@${callee.name}`;
  return callee.type === 'opcode' ? callee.name : `${callee.ident}.${callee.method}`;
}
function showArgument(argument: Argument): string {
  if (argument.kind === 'branch') return `${argument.wireKey} {${argument.body.map(show).join('; ')}}`;
  // An argument may lack a value, as in `lists["a"].add()`. It prints as `nothing`, to tell it
  // from a written `null`.
  const value = argument.value ? show(argument.value) : 'nothing';
  if (argument.kind === 'positional') return value;
  // The sign tells fields from inputs: `VALUE=[1]` is a field, `VALUE: [1]` an input. This is the
  // printed form, not the syntax of the language, where `=` forces an input.
  return `${argument.key}${argument.sep === 'field' ? '=' : ': '}${value}`;
}

/**
 * Joins the calls of all scripts and puts the errors behind them, marked with `!`. Declarations do
 * not appear, so tests about them use parseSource directly.
 */
function statements(text: string): string[] {
  const {calls, errors} = parseSource(text);
  return [...calls.map(show), ...errors.map(({message}) => `! ${message}`)];
}

describe('Expressions', () => {
  // The rows cover grouping, literals, function words, references and block calls. `10 - 4 - 3`
  // has to nest on the left, and `a <= b` has to come out as a negated greater-than. `round`
  // stands there twice, with and without brackets, because only the bracket makes it a function.
  it.each([
    ['1 + 2 * 3', 'operator_add(NUM1: 1, NUM2: operator_multiply(NUM1: 2, NUM2: 3))'],
    ['10 - 4 - 3', 'operator_subtract(NUM1: operator_subtract(NUM1: 10, NUM2: 4), NUM2: 3)'],
    ['a .. b + c', 'operator_join(STRING1: a, STRING2: operator_add(NUM1: b, NUM2: c))'],
    ['a != b', 'operator_not(OPERAND: operator_equals(OPERAND1: a, OPERAND2: b))'],
    ['a <= b', 'operator_not(OPERAND: operator_gt(OPERAND1: a, OPERAND2: b))'],
    ['!a && b', 'operator_and(OPERAND1: operator_not(OPERAND: a), OPERAND2: b)'],
    ['3 - -2', 'operator_subtract(NUM1: 3, NUM2: -2)'],
    ['(x)', 'x'],
    ['1e3', '1e3'],
    ['"a\\qb\\n"', '"aqb\\n"'],
    ['"""a\\nb"""', '"a\\\\nb"'],
    ['[1, "]", 2]', '[1,"]",2]'],
    ['round(2.5)', 'operator_round(NUM: 2.5)'],
    ['exp10(2)', 'operator_mathop(OPERATOR=["10 ^"], NUM: 2)'],
    ['round', 'round'],
    ['random(1 10)', 'operator_random(FROM: 1, TO: 10)'],
    ['max(1, 2)', 'operator_max(NUM1: 1, NUM2: 2, mutation={"tagName":"mutation","children":[],"itemcount":"2"})'],
    ['touchingMouse()', 'sensing_touchingobject(TOUCHINGOBJECTMENU: sensing_touchingobjectmenu("_mouse_"))'],
    ['touching(other)', 'sensing_touchingobject(TOUCHINGOBJECTMENU: other)'],
    ['currentYear()', 'sensing_current(CURRENTMENU=["YEAR"])'],
    ['sprites["Cat"].costume_name', 'sensing_of(OBJECT: sensing_of_object_menu("Cat"), PROPERTY=["costume name"])'],
    ['sprites["Cat"].vars["hp"]', 'sensing_of(OBJECT: sensing_of_object_menu("Cat"), PROPERTY=["hp"])'],
    ['lists["a"][1]', 'data_itemoflist(INDEX: 1, LIST=list a)'],
    ['lists["a"].length()', 'data_lengthoflist(LIST=list a)'],
    ['items.length', 'data_lengthoflist(LIST=list items)'],
    ['item(list("a", "id"), 1)', 'data_itemoflist(INDEX: 1, LIST=list a#id)'],
    ['"abc".letter(2)', 'operator_letter_of(LETTER: 2, STRING: "abc")'],
    ['motion.movesteps(10)', 'motion.movesteps(10)'],
    ['motion.movesteps(STEPS: 10)', 'motion_movesteps(STEPS: 10)'],
    ['sensing.of.x()', 'sensing_of_x()'],
    ['raw("a b", X: 1)', 'a b(X: 1)'],
    ['vars["a b"]', 'var a b'],
    ['arg("flag", "boolean")', 'arg flag?'],
    [
      'js.bool("a", "b")',
      'patching_jsboolean(ARG1: "a", ARG2: "b", mutation={"tagName":"mutation","children":[],"itemcount":"2"})'
    ],
    ['x ?? shadow "hi"', 'x ?? "hi"'],
    ['shadow pen.menu()', 'shadow pen.menu()'],
    ['@jump(1, h: 2)', '@jump(1, h: 2)']
  ])('say %s', (text, shown) => {
    // `say` gives every expression a statement to stand in. Text that the expression leaves unread
    // would show up as a further call or an error, so the single entry also proves that all of it
    // was taken.
    expect(statements(`say ${text}`)).toEqual([`looks_say(MESSAGE: ${shown})`]);
  });

  it('tells inputs from fields by their key, their value and the sign between them', () => {
    // Traces the choice for each argument: `"hi"` is an input, a `var(...)` under VARIABLE is a
    // field, and the same array under VALUE changes sides with the sign. `field` forces a field
    // even for a text, and a quoted key may contain a blank.
    expect(
      statements('f(MESSAGE: "hi", VARIABLE: var("score"), VALUE: [1], VALUE = [1], field COLOR: "red", ["my key"]: 1)')
    ).toEqual(['f(MESSAGE: "hi", VARIABLE=var score, VALUE=[1], VALUE: [1], COLOR="red", my key: 1)']);
  });
});

describe('Statements', () => {
  // The rows pair short forms with the blocks that they stand for. Some need a decision: `goto 10,
  // 20` has two values and goes to a position, `goto "Cat"` fills a menu, and `goto target` passes
  // the variable on. `score -= 2.50` becomes a change by -2.5, while `score -= n` needs a
  // subtraction from 0.
  it.each([
    ['score = 5', 'data_setvariableto(VARIABLE=score, VALUE: 5)'],
    ['score -= 2.50', 'data_changevariableby(VARIABLE=score, VALUE: -2.5)'],
    ['score -= n', 'data_changevariableby(VARIABLE=score, VALUE: operator_subtract(NUM1: 0, NUM2: n))'],
    ['score == 1', 'operator_equals(OPERAND1: score, OPERAND2: 1)'],
    ['cloud = 1', 'data_setvariableto(VARIABLE=cloud, VALUE: 1)'],
    ['var("x")', '__bare_value(VALUE=["x",null])'],
    ['vars["if"] = 1', 'data_setvariableto(VARIABLE=["if"], VALUE: 1)'],
    ['vars["a b"].letter(1)', 'operator_letter_of(LETTER: 1, STRING: var a b)'],
    ['lists["a"][2] = 3', 'data_replaceitemoflist(INDEX: 2, ITEM: 3, LIST=list a)'],
    ['lists["a"].length > 3', 'operator_gt(OPERAND1: data_lengthoflist(LIST=list a), OPERAND2: 3)'],
    ['lists["a"].add()', 'data_addtolist(ITEM: nothing, LIST=list a)'],
    ['turnLeft 15', 'motion_turnleft(DEGREES: 15)'],
    ['turn_left 15', 'motion_turnleft(DEGREES: 15)'],
    ['say "Hi" for 2', 'looks_sayforsecs(MESSAGE: "Hi", SECS: 2)'],
    ['gotoXY 1 2', 'motion_gotoxy(X: 1, Y: 2)'],
    ['goto "Cat"', 'motion_goto(TO: motion_goto_menu("Cat"))'],
    ['goto 10, 20', 'motion_gotoxy(X: 10, Y: 20)'],
    ['goto target', 'motion_goto(TO: target)'],
    ['glide 1 to 10, 20', 'motion_glidesecstoxy(SECS: 1, X: 10, Y: 20)'],
    ['glide 1 "Cat"', 'motion_glideto(SECS: 1, TO: motion_glideto_menu("Cat"))'],
    ['glideTo 1, "Cat"', 'motion_glideto(SECS: 1, TO: motion_glideto_menu("Cat"))'],
    ['glideToMouse 1', 'motion_glideto(SECS: 1, TO: motion_glideto_menu("_mouse_"))'],
    [
      'changeXY 5, -5',
      'motion_gotoxy(X: operator_add(NUM1: motion_xposition(), NUM2: 5), Y: operator_add(NUM1: motion_yposition(), NUM2: -5))'
    ],
    ['setEffect ghost to 25', 'looks_seteffectto(VALUE: 25, EFFECT=["GHOST"])'],
    ['setEffect "color" 25', 'looks_seteffectto(VALUE: 25, EFFECT=["color"])'],
    ['clone', 'control_create_clone_of(CLONE_OPTION: control_create_clone_of_menu("_myself_"))'],
    ['goBackward 2', 'looks_goforwardbackwardlayers(NUM: 2, FORWARD_BACKWARD=["backward"])'],
    ['setRotationStyle "left-right"', 'motion_setrotationstyle(STYLE=["left-right"])'],
    ['broadcast start', 'event_broadcast(BROADCAST_INPUT: "start")'],
    ['stop this_script', 'control_stop(STOP_OPTION=["this script"])'],
    ['return 5', 'procedures_return(VALUE: 5)'],
    [
      'js "a" "b" // why',
      'patching_jscommand(ARG1: "a", ARG2: "b", mutation={"tagName":"mutation","children":[],"itemcount":"2"})'
    ],
    ['repeat 2 { show }', 'control_repeat(TIMES: 2, SUBSTACK {looks_show()})'],
    ['for i in 5 {}', 'control_for_each(VALUE: 5, VARIABLE=i, SUBSTACK {})'],
    ['case 1 fallthrough {}', 'control_case_fallthrough(VALUE: 1, SUBSTACK {})'],
    [
      'if a { show } else if b { hide } else { stamp }',
      'control_if_else(CONDITION: a, SUBSTACK {looks_show()}, SUBSTACK2 {control_if_else(CONDITION: b, SUBSTACK {looks_hide()}, SUBSTACK2 {pen_stamp()})})'
    ],
    [
      'ext.fork() {show} {hide} {stamp}',
      'ext.fork(SUBSTACK {looks_show()}, SUBSTACK2 {looks_hide()}, SUBSTACK3 {pen_stamp()})'
    ]
  ])('%s', (text, shown) => {
    // Trailing line comments become entries of their own among the calls. The row with `// why`
    // has one, which is dropped here so that a single call is left to compare.
    expect(statements(text).filter(line => !line.startsWith('//'))).toEqual([shown]);
  });

  it('end with their line where a value may be missing', () => {
    // The next line must not be taken as the missing value: `return` would otherwise swallow
    // `clone`. A `js` without code leaves neither a call nor an error, both behind another
    // statement and on its own line.
    expect(statements('return\nclone\nsay 1 js\njs\nshow')).toEqual([
      'control_stop(STOP_OPTION=["this script"])',
      'control_create_clone_of(CLONE_OPTION: control_create_clone_of_menu("_myself_"))',
      'looks_say(MESSAGE: 1)',
      'looks_show()'
    ]);
  });

  it('keep several hats, positions and definitions apart', () => {
    // The seven scripts come from five braces with a hat or `script`, one definition and one loose
    // script. `move` and `say` have no braces and stand next to each other, so they share the last
    // one. A script without `at` has null for both coordinates.
    const {scripts} = parseSource(`
      when flag at -10, 20 { show }
      when timer > 10 {}
      when key "left arrow" {}
      when ext.hat() {}
      script { hide }
      def @jump(h, list items, dy("delta y")) "jump %s %s %s" warp global returns list color="#fff" at 1,2 { h = 1 }
      move 10
      say "loose"`);
    // The hat is the first call of its script, so an empty body still leaves one entry. The
    // `script` block has no hat and begins with its content.
    expect(scripts.map(({kind, x, y, calls}) => [kind, x, y, ...calls.map(show)])).toEqual([
      ['explicit', -10, 20, 'event_whenflagclicked()', 'looks_show()'],
      ['explicit', null, null, 'event_whengreaterthan(WHENGREATERTHANMENU=["TIMER"], VALUE: 10)'],
      ['explicit', null, null, 'event_whenkeypressed(KEY_OPTION=["left arrow"])'],
      ['explicit', null, null, 'ext.hat()'],
      ['explicit', null, null, 'looks_hide()'],
      ['def', 1, 2, 'procDef'],
      ['implicit', null, null, 'motion_movesteps(STEPS: 10)', 'looks_say(MESSAGE: "loose")']
    ]);
    // The definition is the sixth script. A parameter may have a shown name besides its
    // identifier, as `dy` has "delta y"; otherwise both are the same.
    expect(scripts[5].calls[0]).toMatchObject({
      ident: 'jump',
      params: [
        {ident: 'h', name: 'h', isListRef: false},
        {ident: 'items', isListRef: true},
        {ident: 'dy', name: 'delta y'}
      ],
      proccode: 'jump %s %s %s',
      warp: true,
      global: true,
      returnsListRef: true,
      customcolor: '#fff'
    });
  });
});

test('Declarations say what they are told', () => {
  const source = parseSource(`
    import "plinken/json"; import "plinken/strings" as text
    use "pen" from "extensions/pen-tools"
    var score = 0 id "abc"
    var "my items" = ["a", "b"]; var cfg = json({"__proto__": 1}); var ok = true
    cloud hi = 0
    sprite "Cat" at 10, -20 size 50 hidden draggable
    watch list "tasks" at 1,2 size 100x50 hidden
    comment at 5, 5 "note"
    platform "p" from "https://example.org"
    costume "night" file "assets/n.svg" center 240, 180 current
    sound "pop" file "assets/pop.wav" rate 48000`);
  expect(source.errors).toEqual([]);
  expect(source.scripts).toEqual([]);
  // The first import is named after the last part of its path, the second after its alias.
  expect(source.importNamespaces).toEqual(
    new Map([
      ['json', 'plinken/json'],
      ['text', 'plinken/strings']
    ])
  );
  expect(source.uses).toMatchObject([{id: 'pen', url: 'extensions/pen-tools'}]);
  // Values are compared as JSON text because of `__proto__`: written in an object literal of the
  // test, that key would set the prototype instead of a property. The text shows that it survived
  // as ordinary data.
  expect(
    source.varDecls.map(({name, value, isList, cloud, id}) => [name, JSON.stringify(value), isList, cloud, id])
  ).toEqual([
    ['score', '0', false, false, 'abc'],
    ['my items', '["a","b"]', true, false, null],
    ['cfg', '{"__proto__":1}', false, false, null],
    ['ok', 'true', false, false, null],
    ['hi', '0', false, true, null]
  ]);
  expect(source.spriteProps).toEqual({
    kind: 'sprite',
    name: 'Cat',
    x: 10,
    y: -20,
    size: 50,
    visible: false,
    draggable: true
  });
  expect(source.watches).toMatchObject([
    {isList: true, name: 'tasks', x: 1, y: 2, width: 100, height: 50, visible: false, mode: null}
  ]);
  // This comment was written as a statement, so it stays in `comments` and does not move to a
  // neighbour. Its width of 200 was not written in the text.
  expect(source.comments).toMatchObject([{text: 'note', x: 5, y: 5, width: 200, anchor: 'prev'}]);
  expect(source.platform).toMatchObject({name: 'p', url: 'https://example.org'});
  expect(source.assets).toEqual({
    costumes: [{name: 'night', file: 'assets/n.svg', line: 11, centerX: 240, centerY: 180, current: true}],
    sounds: [{name: 'pop', file: 'assets/pop.wav', line: 12, rate: 48000}]
  });
});

describe('Comments', () => {
  it('belong to the statement on their line, or to the one below', () => {
    // "free" stands above a declaration and "last" above nothing, so both stay free comments.
    // "hello" shares its line with `say 1` and follows it, and "above" goes in front of `say 2`.
    const {calls, comments} = parseSource('// free\nvar x = 1\nsay 1 // hello\n// above\nsay 2\n// last');
    expect(calls.map(show)).toEqual(['looks_say(MESSAGE: 1)', '// hello', '// above', 'looks_say(MESSAGE: 2)']);
    expect(comments.map(({text}) => text)).toEqual(['free', 'last']);
  });

  it('survive when their braces turn out not to close', () => {
    // The only closing brace belongs to `repeat`, so `when` stays open. Its content is kept as
    // loose statements, and the comments inside must neither get lost nor appear twice.
    const {calls} = parseSource('when flag {\n// one\nsay 1 // two\nrepeat 2 {\n// three\nshow\n}');
    expect(calls.map(show)).toEqual([
      '// one',
      'looks_say(MESSAGE: 1)',
      '// two',
      'control_repeat(TIMES: 2, SUBSTACK {// three; looks_show()})'
    ]);
  });
});

describe('Errors', () => {
  // Each row gives a faulty text and the message of its first error. Several texts are unfinished
  // on purpose, and some differ from valid ones by one letter, to check the suggestion as well:
  // `flg` gets one, a bare `timer` does not.
  it.each([
    ['say -x', "expected a number but found 'x'"],
    ['say', 'expected a value but reached the end of the file'],
    ['move = 5', "expected a value but found '='"],
    ['when flg {}', "'when flg' is not a known hat - did you mean 'when flag'?"],
    ['when timer {}', "'when timer' is not a known hat"],
    ['sprites["Cat"].xpos', "sprites have no '.xpos' property"],
    ['say lists["a"].indexOf(3)', "lists have no '.indexOf(...)' reporter - did you mean '.indexof'?"],
    ['lists["a"].psh(1)', "lists have no '.psh(...)' statement - did you mean '.push'?"],
    ['say looks.say_for', "'looks.say.for' looks like a block but has no (arguments)"],
    ['append("x", 1)', 'append(...) needs a list as its first argument (a name or lists["..."])'],
    ['costume', "'costume' needs a value"],
    ['sound "pop"', "a sound declaration needs 'file' after its name"],
    ['cloud hi = []', 'cloud lists do not exist in Scratch - only cloud variables'],
    ['var x = abc', "expected a number but found 'a'"],
    ['script at 1e999,0 { show }', '1e999 is too large a number'],
    ['watch var "a" size 100x 50', "expected a number but found ' '"],
    ['say (x ?? "hi")', "expected ')' but found '?'"],
    ['say f(MESSAGE: -x)', "expected a number but found 'x'"],
    ['say f(a b)', "expected ',' or ')' after an argument but found 'b'"],
    ['say [1, 2', "this JSON array never closes - missing ']'"],
    ['say "abc\nshow', `this string never closes - missing the ending '"' before the end of the line`],
    ['show_variable', "expected a name after 'show_variable' but found the end of the file"],
    ['repeat 2 { var x = 1 }', "'var' cannot stand inside braces"],
    ['show /* say 1\nhide', "this comment never closes - missing the ending '*/'"],
    ['/** say 1\nhide', "this comment never closes - missing the ending '*/'"]
  ])('%s', (text, message) => {
    // Compares the whole message, so a missing or additional suggestion fails. If there is no
    // error at all, the value is undefined and the row fails, too.
    expect(parseSource(text).errors[0]?.message).toBe(message);
  });

  it('name their place, and cost only their line', () => {
    const {calls, errors} = parseSource('/**\n * pos: 1,2\n */\nshow\n  say -x\nhide }\nstamp');
    expect(calls.map(show)).toEqual(['looks_show()', 'looks_hide()', 'pen_stamp()']);
    // Both numbers count from 1. In `  say -x` the error is at column 8, the `x`, since the minus
    // sign was already taken. The three lines of the block comment count as lines.
    expect(errors.map(({line, col}) => [line, col])).toEqual([
      [5, 8],
      [6, 6]
    ]);
  });

  it('turn the content of an open brace into a loose script', () => {
    const {scripts, errors} = parseSource('when flag {\nsay 1');
    // Column 6 is one behind the five characters of `say 1`, where the closing brace was expected.
    // The hat is gone from the result, which is why the script is `implicit` and holds only the
    // call.
    expect(errors).toMatchObject([{line: 2, col: 6, message: "expected '}' but found the end of the file"}]);
    expect(scripts.map(({kind, calls}) => [kind, calls.map(show)])).toEqual([['implicit', ['looks_say(MESSAGE: 1)']]]);
  });

  it('end the file only in an unfinished import', () => {
    // An import without a quoted name costs only its own line. One that breaks off after `as`
    // throws, although `show` before it was read well.
    expect(parseSource('import something\nshow').calls).toHaveLength(1);
    expect(() => parseSource('show\nimport "a" as 5')).toThrow('expected a name for the import namespace but found');
  });

  it('take no longer the deeper they stand', () => {
    // Each of the 300 open braces has to give exactly one error. If every level read its content
    // twice, the work would double with each one, and 2 to the power of 300 readings would never
    // end.
    const open = 'if x {\n'.repeat(300);
    expect(parseSource(`${open}show\n`).errors).toHaveLength(300);
  });

  it('are what text gives that is nested too deeply', () => {
    for (const [open, close] of [
      ['if x {', '}'],
      ['say (', ')']
    ]) {
      // Both kinds of nesting are tried, statements and expressions, 100,000 levels deep. The
      // number of errors is left open. What matters is that parseSource returns instead of
      // throwing and that `show` on the next line is still found.
      const {errors, calls} = parseSource(`${open.repeat(100_000)}${close.repeat(100_000)}\nshow`);
      expect(errors.length).toBeGreaterThan(0);
      expect(calls.map(show)).toContain('looks_show()');
    }
  });
});

test('Suggestions are at most two letters away, the first of several equally near ones', () => {
  // `flg` lacks one letter of `flag`, while `xyz` is too far from it. In the last case the nearer
  // name wins although it stands second in the list.
  expect(suggestName('flg', ['flag', 'clone'])).toBe('flag');
  expect(suggestName('xyz', ['flag'])).toBeNull();
  expect(suggestName('Clone', ['clicked', 'clone'])).toBe('clone');
});

describe('The check before parsing', () => {
  // Unlike the parser's errors, these count columns from 0, and lines from 1. Brackets in strings
  // and comments do not count. An apostrophe opens a string here, as `it's` shows. An open block
  // comment is no problem for this check; the parser reports it instead. `%j` prints the texts as
  // JSON, so that line breaks stay visible in the test names.
  it.each([
    ['( "]" ) // }', []],
    ['}', ["unexpected '}' (line 1, col 0)"]],
    ['(]', ["mismatched ']' — expected close of '(' from line 1 (line 1, col 1)"]],
    [
      '{\n"a\n"',
      ['unterminated string (line 2, col 0)', 'unterminated string (line 3, col 0)', "unclosed '{' (line 1, col 0)"]
    ],
    ['"a\\\nb"', []],
    ['"""a\n"b', ['unterminated """ string (line 1, col 0)']],
    ['/**\n * a "b\n */\n\n\n)', ["unexpected ')' (line 6, col 0)"]],
    ["it's", ['unterminated string (line 1, col 2)']],
    ['/* ( ', []],
    ['/** ( ', []],
    ['a / b', []]
  ])('%j', (text, problems) => {
    // The order matters as well: unterminated strings are listed where they are met, and a brace
    // that is still open comes after them.
    expect(findSyntaxProblems(text).map(({message}) => message)).toEqual(problems);
  });

  it('raises one error for all problems of a file', () => {
    // Catches the error to look at several of its properties. If nothing is thrown, the function
    // answers undefined and the next check fails.
    const error = (() => {
      try {
        checkSyntax('\n }\n)', 'src/Cat/main.plinken');
      } catch (e) {
        return e;
      }
    })() as PlinkenSyntaxError;
    // `line` and `col` are those of the first problem, while the message lists both, one per line,
    // each with the path in front.
    expect(error).toMatchObject({name: 'PlinkenSyntaxError', line: 2, col: 1});
    expect(error.message).toBe(
      "src/Cat/main.plinken: unexpected '}' (line 2, col 1)\nsrc/Cat/main.plinken: unexpected ')' (line 3, col 0)"
    );
  });
});
