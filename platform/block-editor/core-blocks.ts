/**
 * The blocks of the core categories as plain data, in palette order: what each holds, which shadow stands in its
 * inputs and with which value. Texts are found by `messageKey` in the message tables; "%1" stands for the first part.
 */
export interface CoreBlock {
  /**
   * Identifies the block to the virtual machine as well, so a changed opcode no longer matches
   * what runs it. `messageKey` derives the text's key from it.
   */
  opcode: string;
  category: CoreCategory;
  shape: CoreShape;
  /**
   * The order is binding, since texts refer to parts by number. A translation may move its
   * placeholders about, but a part inserted at the front renumbers the rest in each language.
   * Branches are not parts and have no number.
   */
  parts: readonly BlockPart[];
  /** Branches of a C-shaped block, and the texts between them. */
  branches?: number;
  /**
   * Set on blocks that repeat their branch. A branch alone does not imply it: `control_if` and
   * `control_switch` have one without being loops.
   */
  loop?: boolean;
  /** Its monitor can be switched on in the palette. */
  monitored?: boolean;
  /**
   * Undefined for menus and hidden blocks. A block that merely has no special wishes gets an empty
   * object, so check for undefined and not for content.
   */
  palette?: PalettePlace;
}

/**
 * `rows` is a record over this type, so a category added here does not compile until it has rows,
 * if only an empty list. The order in the palette comes from `rows`, not from this union.
 */
export type CoreCategory =
  | 'motion'
  | 'looks'
  | 'sounds'
  | 'events'
  | 'control'
  | 'sensing'
  | 'operators'
  | 'strings'
  | 'data'
  | 'data-lists'
  | 'more'
  | 'assets';
/** "any" is a reporter that fits every input, "menu" the shadow that holds a drop-down menu. */
export type CoreShape = 'stack' | 'end' | 'hat' | 'round' | 'boolean' | 'any' | 'menu';

/**
 * Told apart by `kind`, which narrows the type: `choices` can only be read after checking for
 * "field".
 */
export type BlockPart = ValuePart | FieldPart | ImagePart;
export interface ValuePart {
  kind: 'value';
  /**
   * Name of the input on the block itself, in contrast to `field`, which lies inside the shadow.
   */
  input: string;
  /** Opcode of the shadow and the field that holds its value; a boolean input has none. */
  shadow?: string;
  /**
   * Often equal to the name of the input for menus, but "NUM" or "TEXT" for typed values.
   */
  field?: string;
  value?: string | number;
  /**
   * Only boolean inputs carry a check. The others leave it undefined.
   */
  check?: 'Boolean';
}
/**
 * A field sits directly on the block and takes no other block, unlike a value. The helpers below
 * fill exactly one of `choices`, `menu` and `variableType`, and that one tells what sort of field
 * it is.
 */
export interface FieldPart {
  kind: 'field';
  field: string;
  /** Choices as [message key, value]; the name of a menu that is made anew whenever it opens; or a variable's type. */
  choices?: ReadonlyArray<readonly [key: string, value: string]>;
  /**
   * Names a list of choices such as "places" or "keys". It is not the opcode of a menu shadow,
   * though such shadows contain fields of this sort.
   */
  menu?: string;
  /**
   * The empty string means a plain variable. Compare with undefined to find out whether the field
   * is one for variables, because a test for truth would miss these.
   */
  variableType?: '' | 'list' | 'broadcast_msg';
}
/**
 * Pictures count as parts and use up a number: in `motion_turnright` "%1" is the arrow and "%2"
 * the degrees.
 */
export interface ImagePart {
  kind: 'image';
  /**
   * The bare name of a file, without a folder.
   */
  image: string;
  flip?: boolean;
}

/**
 * Rows write these settings side by side with those of the block, and `coreBlocks` separates them
 * again. An empty object is valid and means the usual gap, for stage and sprites alike, in plain
 * Scratch too.
 */
export interface PalettePlace {
  /** Space below the block; 24 where none is given, 36 closes a group. */
  gap?: number;
  /** Only for the stage, or only for sprites. */
  only?: 'stage' | 'sprite';
  /** Plain Scratch does not know the block. */
  extra?: boolean;
}

/**
 * The base of all helpers for inputs with a shadow. They differ in the shadow's opcode and its
 * field, which have to fit each other: a field name that the shadow lacks would leave the start
 * value without a place.
 */
const value = (input: string, shadow: string, field: string, start: string | number): ValuePart => ({
  kind: 'value',
  input,
  shadow,
  field,
  value: start
});
/**
 * Without a start value the field is empty rather than 0, as in the sums of `operator_add`, where
 * both sides wait for the user.
 */
const number = (input: string, start: number | '' = ''): ValuePart => value(input, 'math_number', 'NUM', start);
/**
 * This and the next three share the field "NUM" with `number` and differ only in the shadow's
 * opcode. Here it serves for counts and positions, such as the times of a loop or the letter of a
 * word.
 */
const whole = (input: string, start: number): ValuePart => value(input, 'math_whole_number', 'NUM', start);
const positive = (input: string, start: number): ValuePart => value(input, 'math_positive_number', 'NUM', start);
/**
 * Used for positions in lists and for the number of layers.
 */
const integer = (input: string, start: number): ValuePart => value(input, 'math_integer', 'NUM', start);
const angle = (input: string, start: number): ValuePart => value(input, 'math_angle', 'NUM', start);
/**
 * The start value is a colour as "#RRGGBB", and not a key of a message.
 */
const colour = (input: string, start: string): ValuePart => value(input, 'colour_picker', 'COLOUR', start);
/** A value that is the key of a message begins with "@". */
const text = (input: string, start: string | number = ''): ValuePart => value(input, 'text', 'TEXT', start);
/**
 * Has no shadow, field or value, so the input starts as an empty slot. Whoever reads value parts
 * must allow for all three being undefined.
 */
const bool = (input: string): ValuePart => ({kind: 'value', input, check: 'Boolean'});
/**
 * The field is usually called like the input. Broadcasts are the exception: the input is
 * "BROADCAST_INPUT" and the field in its shadow "BROADCAST_OPTION", hence the fourth argument. The
 * shadow named here needs a row of its own with the shape "menu", as `motion_goto_menu` has for
 * `motion_goto`.
 */
const menu = (input: string, shadow: string, start: string, field = input): ValuePart =>
  value(input, shadow, field, start);

/**
 * Each pair is the key of a message, then the value. The text may change with the language, but
 * the value must not, because it is the same for everyone. A key that is no message, like "1" for
 * the beats, serves as the text itself.
 */
const choice = (field: string, ...choices: Array<readonly [string, string]>): FieldPart => ({
  kind: 'field',
  field,
  choices
});
/**
 * For choices that cannot be written down here, such as sprites or costumes. Several fields may
 * use one name: going and gliding share "places", and the key hat shares "keys" with the shadow in
 * `sensing_keypressed`.
 */
const dynamic = (field: string, name: string): FieldPart => ({kind: 'field', field, menu: name});
/**
 * Variables, lists and broadcasts all go through this one field and are told apart by the type.
 */
const variable = (field: string, variableType: '' | 'list' | 'broadcast_msg'): FieldPart => ({
  kind: 'field',
  field,
  variableType
});
const image = (name: string, flip?: boolean): ImagePart => ({kind: 'image', image: name, flip});

/**
 * Everything optional about a row in one flat object, whether it concerns the block or its place
 * in the palette. `hidden` exists only here: in the finished `CoreBlock` it shows as a missing
 * `palette`.
 */
type More = Pick<CoreBlock, 'branches' | 'loop' | 'monitored'> & PalettePlace & {hidden?: boolean};
/**
 * A tuple keeps each block on a line or so. Its order is fixed, and blocks without parts still
 * need their empty list before the fourth element.
 */
type Row = readonly [opcode: string, shape: CoreShape, parts: readonly BlockPart[], more?: More];

/**
 * These constants are combined by spreading, as in `{...sprite, ...group}`. The order does not
 * matter as long as no two set the same property, which only `sprite` and `stage` do.
 */
const group = {gap: 36};
/**
 * Without `as const` the property would be any string and would not fit the two words that `only`
 * allows.
 */
const sprite = {only: 'sprite'} as const;
/**
 * For blocks that make sense on the stage alone, like `event_whenstageclicked`. Blocks for both
 * carry neither this nor `sprite`.
 */
const stage = {only: 'stage'} as const;
/**
 * A palette built for plain Scratch leaves these out.
 */
const extra = {extra: true} as const;
/**
 * The block stays known, with its shape, parts and text, but gets no place in the palette.
 * Deleting such a row instead would leave an opcode that the virtual machine runs without a
 * definition here.
 */
const hidden = {hidden: true} as const;
/**
 * Describes the block, not its place, so it does not end up in `palette`.
 */
const monitored = {monitored: true} as const;

/**
 * Shared by the blocks that change and that set an effect, so both offer the same choices. `as
 * const` keeps each pair a tuple of two, which `choice` demands; otherwise they would widen to
 * arrays of strings.
 */
const effects = [
  ['LOOKS_EFFECT_COLOR', 'COLOR'],
  ['LOOKS_EFFECT_FISHEYE', 'FISHEYE'],
  ['LOOKS_EFFECT_WHIRL', 'WHIRL'],
  ['LOOKS_EFFECT_PIXELATE', 'PIXELATE'],
  ['LOOKS_EFFECT_MOSAIC', 'MOSAIC'],
  ['LOOKS_EFFECT_BRIGHTNESS', 'BRIGHTNESS'],
  ['LOOKS_EFFECT_GHOST', 'GHOST']
] as const;
/**
 * Also the content of `sound_effects_menu`.
 */
const soundEffects = [
  ['SOUND_EFFECTS_PITCH', 'PITCH'],
  ['SOUND_EFFECTS_PAN', 'PAN']
] as const;
const numberName = [
  ['LOOKS_NUMBERNAME_NUMBER', 'number'],
  ['LOOKS_NUMBERNAME_NAME', 'name']
] as const;
/**
 * The values are not tidy identifiers: "e ^" and "10 ^" contain a space, which belongs to the
 * value and must stay.
 */
const mathFunctions = [
  ['OPERATORS_MATHOP_ABS', 'abs'],
  ['OPERATORS_MATHOP_FLOOR', 'floor'],
  ['OPERATORS_MATHOP_CEILING', 'ceiling'],
  ['OPERATORS_MATHOP_SQRT', 'sqrt'],
  ['OPERATORS_MATHOP_SIN', 'sin'],
  ['OPERATORS_MATHOP_COS', 'cos'],
  ['OPERATORS_MATHOP_TAN', 'tan'],
  ['OPERATORS_MATHOP_ASIN', 'asin'],
  ['OPERATORS_MATHOP_ACOS', 'acos'],
  ['OPERATORS_MATHOP_ATAN', 'atan'],
  ['OPERATORS_MATHOP_LN', 'ln'],
  ['OPERATORS_MATHOP_LOG', 'log'],
  ['OPERATORS_MATHOP_EEXP', 'e ^'],
  ['OPERATORS_MATHOP_10EXP', '10 ^']
] as const;
/**
 * One array serves all rows with two empty numbers, from `operator_add` to `operator_max`. After
 * `coreBlocks` is built they still share it, so nobody may change the parts of one block in place.
 */
const numbers = [number('NUM1'), number('NUM2')];
/**
 * The same object stands in the rows of the list blocks, at the place where their text expects the
 * list. In `data_addtolist` that is "%2", in `data_replaceitemoflist` "%2" of three, in
 * `data_listcontents` the only part.
 */
const list = variable('LIST', 'list');

/**
 * The order of categories and of rows is that of the palette, so moving a row moves the block. A
 * gap belongs to the block above it: when the last of a group is moved or a new one added after
 * it, `group` has to move too. Hidden blocks and menus stand at the end of their category, where
 * they do not disturb this. A new block needs a row here, a text in each language under its
 * `messageKey`, a message for each new choice and, if it is no menu, something in the virtual
 * machine that runs it.
 */
const rows: Record<CoreCategory, readonly Row[]> = {
  motion: [
    ['motion_movesteps', 'stack', [number('STEPS', 10)], sprite],
    ['motion_turnright', 'stack', [image('rotate-right.svg'), number('DEGREES', 15)], sprite],
    ['motion_turnleft', 'stack', [image('rotate-left.svg'), number('DEGREES', 15)], {...sprite, ...group}],
    ['motion_goto', 'stack', [menu('TO', 'motion_goto_menu', '_random_')], sprite],
    ['motion_gotoxy', 'stack', [number('X', 0), number('Y', 0)], sprite],
    ['motion_glideto', 'stack', [number('SECS', 1), menu('TO', 'motion_glideto_menu', '_random_')], sprite],
    ['motion_glidesecstoxy', 'stack', [number('SECS', 1), number('X', 0), number('Y', 0)], {...sprite, ...group}],
    ['motion_pointindirection', 'stack', [angle('DIRECTION', 90)], sprite],
    ['motion_pointtowards', 'stack', [menu('TOWARDS', 'motion_pointtowards_menu', '_mouse_')], {...sprite, ...group}],
    ['motion_pointtowards_xy', 'stack', [number('X', 0), number('Y', 0)], {...sprite, ...extra}],
    [
      'motion_pointtowards_xyfrom',
      'stack',
      [number('X', 0), number('Y', 0), number('FROMX', 0), number('FROMY', 0)],
      {...sprite, ...extra, ...group}
    ],
    ['motion_changexby', 'stack', [number('DX', 10)], sprite],
    ['motion_setx', 'stack', [number('X', 0)], sprite],
    ['motion_changeyby', 'stack', [number('DY', 10)], sprite],
    ['motion_sety', 'stack', [number('Y', 0)], {...sprite, ...group}],
    ['motion_ifonedgebounce', 'stack', [], {...sprite, ...group}],
    [
      'motion_setrotationstyle',
      'stack',
      [
        choice(
          'STYLE',
          ['MOTION_SETROTATIONSTYLE_LEFTRIGHT', 'left-right'],
          ['MOTION_SETROTATIONSTYLE_DONTROTATE', "don't rotate"],
          ['MOTION_SETROTATIONSTYLE_ALLAROUND', 'all around']
        )
      ],
      {...sprite, ...group}
    ],
    ['motion_xposition', 'round', [], {...sprite, ...monitored}],
    ['motion_yposition', 'round', [], {...sprite, ...monitored}],
    ['motion_direction', 'round', [], {...sprite, ...monitored}],
    ['motion_scroll_right', 'stack', [number('DISTANCE', 10)], hidden],
    ['motion_scroll_up', 'stack', [number('DISTANCE', 10)], hidden],
    [
      'motion_align_scene',
      'stack',
      [
        choice(
          'ALIGNMENT',
          ['MOTION_ALIGN_BOTTOMLEFT', 'bottom-left'],
          ['MOTION_ALIGN_BOTTOMRIGHT', 'bottom-right'],
          ['MOTION_ALIGN_MIDDLE', 'middle'],
          ['MOTION_ALIGN_TOPLEFT', 'top-left'],
          ['MOTION_ALIGN_TOPRIGHT', 'top-right']
        )
      ],
      hidden
    ],
    ['motion_xscroll', 'round', [], hidden],
    ['motion_yscroll', 'round', [], hidden],
    ['motion_goto_menu', 'menu', [dynamic('TO', 'places')]],
    ['motion_glideto_menu', 'menu', [dynamic('TO', 'places')]],
    ['motion_pointtowards_menu', 'menu', [dynamic('TOWARDS', 'directions')]]
  ],
  looks: [
    ['looks_sayforsecs', 'stack', [text('MESSAGE', '@LOOKS_HELLO'), number('SECS', 2)], sprite],
    ['looks_say', 'stack', [text('MESSAGE', '@LOOKS_HELLO')], sprite],
    ['looks_thinkforsecs', 'stack', [text('MESSAGE', '@LOOKS_HMM'), number('SECS', 2)], sprite],
    ['looks_think', 'stack', [text('MESSAGE', '@LOOKS_HMM')], {...sprite, ...group}],
    ['looks_switchcostumeto', 'stack', [menu('COSTUME', 'looks_costume', 'costume1')], sprite],
    ['looks_nextcostume', 'stack', [], sprite],
    ['looks_switchbackdropto', 'stack', [menu('BACKDROP', 'looks_backdrops', 'backdrop1')]],
    ['looks_switchbackdroptoandwait', 'stack', [menu('BACKDROP', 'looks_backdrops', 'backdrop1')], stage],
    ['looks_nextbackdrop', 'stack', [], group],
    ['looks_changesizeby', 'stack', [number('CHANGE', 10)], sprite],
    ['looks_setsizeto', 'stack', [number('SIZE', 100)], {...sprite, ...group}],
    ['looks_changeeffectby', 'stack', [choice('EFFECT', ...effects), number('CHANGE', 25)]],
    ['looks_seteffectto', 'stack', [choice('EFFECT', ...effects), number('VALUE', 0)]],
    ['looks_cleargraphiceffects', 'stack', [], group],
    ['looks_show', 'stack', [], sprite],
    ['looks_hide', 'stack', [], {...sprite, ...group}],
    [
      'looks_gotofrontback',
      'stack',
      [choice('FRONT_BACK', ['LOOKS_GOTOFRONTBACK_FRONT', 'front'], ['LOOKS_GOTOFRONTBACK_BACK', 'back'])],
      sprite
    ],
    [
      'looks_goforwardbackwardlayers',
      'stack',
      [
        choice(
          'FORWARD_BACKWARD',
          ['LOOKS_GOFORWARDBACKWARDLAYERS_FORWARD', 'forward'],
          ['LOOKS_GOFORWARDBACKWARDLAYERS_BACKWARD', 'backward']
        ),
        integer('NUM', 1)
      ],
      {...sprite, ...group}
    ],
    ['looks_costumenumbername', 'round', [choice('NUMBER_NAME', ...numberName)], {...sprite, ...monitored}],
    ['looks_backdropnumbername', 'round', [choice('NUMBER_NAME', ...numberName)], monitored],
    ['looks_size', 'round', [], {...sprite, ...monitored}],
    ['looks_costumes', 'round', [], extra],
    ['looks_hideallsprites', 'stack', [], hidden],
    ['looks_changestretchby', 'stack', [number('CHANGE', 10)], hidden],
    ['looks_setstretchto', 'stack', [number('STRETCH', 100)], hidden],
    ['looks_costume', 'menu', [dynamic('COSTUME', 'costumes')]],
    ['looks_backdrops', 'menu', [dynamic('BACKDROP', 'backdrops')]]
  ],
  sounds: [
    ['sound_playuntildone', 'stack', [menu('SOUND_MENU', 'sound_sounds_menu', '')]],
    ['sound_play', 'stack', [menu('SOUND_MENU', 'sound_sounds_menu', '')]],
    ['sound_stopallsounds', 'stack', [], group],
    ['sound_changeeffectby', 'stack', [choice('EFFECT', ...soundEffects), number('VALUE', 10)]],
    ['sound_seteffectto', 'stack', [choice('EFFECT', ...soundEffects), number('VALUE', 100)]],
    ['sound_cleareffects', 'stack', [], group],
    ['sound_changevolumeby', 'stack', [number('VOLUME', -10)]],
    ['sound_setvolumeto', 'stack', [number('VOLUME', 100)]],
    ['sound_volume', 'round', [], monitored],
    ['sound_sounds_menu', 'menu', [dynamic('SOUND_MENU', 'sounds')]],
    ['sound_beats_menu', 'menu', [choice('BEATS', ['1', '1'], ['2', '2'], ['3', '3'], ['4', '4'])]],
    ['sound_effects_menu', 'menu', [choice('EFFECT', ...soundEffects)]]
  ],
  events: [
    ['event_whenflagclicked', 'hat', [image('green-flag.svg')]],
    ['event_whenkeypressed', 'hat', [dynamic('KEY_OPTION', 'keys')]],
    ['event_whenthisspriteclicked', 'hat', [], sprite],
    ['event_whenstageclicked', 'hat', [], stage],
    ['event_whenbackdropswitchesto', 'hat', [dynamic('BACKDROP', 'backdropNames')], group],
    [
      'event_whengreaterthan',
      'hat',
      [
        choice(
          'WHENGREATERTHANMENU',
          ['EVENT_WHENGREATERTHAN_LOUDNESS', 'LOUDNESS'],
          ['EVENT_WHENGREATERTHAN_TIMER', 'TIMER']
        ),
        number('VALUE', 10)
      ],
      group
    ],
    ['event_whenbroadcastreceived', 'hat', [variable('BROADCAST_OPTION', 'broadcast_msg')]],
    ['event_broadcast', 'stack', [menu('BROADCAST_INPUT', 'event_broadcast_menu', '', 'BROADCAST_OPTION')]],
    ['event_broadcastandwait', 'stack', [menu('BROADCAST_INPUT', 'event_broadcast_menu', '', 'BROADCAST_OPTION')]],
    ['event_whentouchingobject', 'hat', [menu('TOUCHINGOBJECTMENU', 'event_touchingobjectmenu', '_mouse_')], hidden],
    ['event_broadcast_menu', 'menu', [variable('BROADCAST_OPTION', 'broadcast_msg')]],
    ['event_touchingobjectmenu', 'menu', [dynamic('TOUCHINGOBJECTMENU', 'touchables')]]
  ],
  control: [
    ['control_wait', 'stack', [positive('DURATION', 1)], group],
    ['control_repeat', 'stack', [whole('TIMES', 10)], {branches: 1, loop: true}],
    ['control_forever', 'end', [], {branches: 1, loop: true, ...group}],
    ['control_if', 'stack', [bool('CONDITION')], {branches: 1}],
    ['control_if_else', 'stack', [bool('CONDITION')], {branches: 2}],
    ['control_wait_until', 'stack', [bool('CONDITION')]],
    ['control_repeat_until', 'stack', [bool('CONDITION')], {branches: 1, loop: true}],
    ['control_while', 'stack', [bool('CONDITION')], {branches: 1, loop: true, ...extra}],
    ['control_for_each', 'stack', [variable('VARIABLE', ''), whole('VALUE', 10)], {branches: 1, loop: true, ...extra}],
    ['control_switch', 'stack', [text('VALUE', '@OPERATORS_LETTEROF_APPLE')], {branches: 1, ...extra}],
    ['control_case', 'stack', [text('VALUE', '@OPERATORS_LETTEROF_APPLE')], {branches: 1, ...extra}],
    ['control_case_fallthrough', 'stack', [text('VALUE', '@OPERATORS_LETTEROF_APPLE')], extra],
    ['control_default', 'stack', [], {branches: 1, ...extra}],
    ['control_break', 'end', [], {...extra, ...group}],
    ['control_stop', 'end', [dynamic('STOP_OPTION', 'stop')], group],
    ['control_start_as_clone', 'hat', [], sprite],
    ['control_create_clone_of', 'stack', [menu('CLONE_OPTION', 'control_create_clone_of_menu', '_myself_')]],
    ['control_delete_this_clone', 'end', [], {...sprite, ...group}],
    ['control_all_at_once', 'stack', [], {branches: 1, ...hidden}],
    ['control_get_counter', 'round', [], hidden],
    ['control_incr_counter', 'stack', [], hidden],
    ['control_clear_counter', 'stack', [], hidden],
    ['control_create_clone_of_menu', 'menu', [dynamic('CLONE_OPTION', 'cloneables')]]
  ],
  sensing: [
    [
      'sensing_touchingobject',
      'boolean',
      [menu('TOUCHINGOBJECTMENU', 'sensing_touchingobjectmenu', '_mouse_')],
      sprite
    ],
    ['sensing_touchingcolor', 'boolean', [colour('COLOR', '#4B8FE8')], sprite],
    ['sensing_coloristouchingcolor', 'boolean', [colour('COLOR', '#E8744B'), colour('COLOR2', '#59C059')], sprite],
    [
      'sensing_distanceto',
      'round',
      [menu('DISTANCETOMENU', 'sensing_distancetomenu', '_mouse_')],
      {...sprite, ...group}
    ],
    ['sensing_askandwait', 'stack', [text('QUESTION', '@SENSING_ASK_TEXT')]],
    ['sensing_answer', 'round', [], {...monitored, ...group}],
    ['sensing_keypressed', 'boolean', [menu('KEY_OPTION', 'sensing_keyoptions', 'space')]],
    ['sensing_mousedown', 'boolean', []],
    ['sensing_mousex', 'round', []],
    ['sensing_mousey', 'round', [], group],
    [
      'sensing_setdragmode',
      'stack',
      [
        choice(
          'DRAG_MODE',
          ['SENSING_SETDRAGMODE_DRAGGABLE', 'draggable'],
          ['SENSING_SETDRAGMODE_NOTDRAGGABLE', 'not draggable']
        )
      ],
      {...sprite, ...group}
    ],
    ['sensing_loudness', 'round', [], {...monitored, ...group}],
    ['sensing_timer', 'round', [], monitored],
    ['sensing_resettimer', 'stack', [], group],
    [
      'sensing_of',
      'round',
      [dynamic('PROPERTY', 'attributes'), menu('OBJECT', 'sensing_of_object_menu', '_stage_')],
      group
    ],
    [
      'sensing_current',
      'round',
      [
        choice(
          'CURRENTMENU',
          ['SENSING_CURRENT_YEAR', 'YEAR'],
          ['SENSING_CURRENT_MONTH', 'MONTH'],
          ['SENSING_CURRENT_DATE', 'DATE'],
          ['SENSING_CURRENT_DAYOFWEEK', 'DAYOFWEEK'],
          ['SENSING_CURRENT_HOUR', 'HOUR'],
          ['SENSING_CURRENT_MINUTE', 'MINUTE'],
          ['SENSING_CURRENT_SECOND', 'SECOND'],
          ['SENSING_CURRENT_REFRESHTIME', 'REFRESHTIME']
        )
      ],
      monitored
    ],
    ['sensing_dayssince2000', 'round', [], group],
    ['sensing_username', 'round', []],
    ['sensing_online', 'boolean', [], {...monitored, ...extra}],
    ['sensing_stagewidth', 'round', [], extra],
    ['sensing_stageheight', 'round', [], extra],
    ['sensing_loud', 'boolean', [], hidden],
    ['sensing_userid', 'round', [], hidden],
    ['sensing_touchingobjectmenu', 'menu', [dynamic('TOUCHINGOBJECTMENU', 'touchables')]],
    ['sensing_distancetomenu', 'menu', [dynamic('DISTANCETOMENU', 'distances')]],
    ['sensing_keyoptions', 'menu', [dynamic('KEY_OPTION', 'keys')]],
    ['sensing_of_object_menu', 'menu', [dynamic('OBJECT', 'objects')]]
  ],
  operators: [
    ['operator_add', 'round', numbers],
    ['operator_subtract', 'round', numbers],
    ['operator_multiply', 'round', numbers],
    ['operator_divide', 'round', numbers, group],
    ['operator_random', 'round', [number('FROM', 1), number('TO', 10)], group],
    ['operator_gt', 'boolean', [text('OPERAND1'), text('OPERAND2', 50)]],
    ['operator_lt', 'boolean', [text('OPERAND1'), text('OPERAND2', 50)]],
    ['operator_equals', 'boolean', [text('OPERAND1'), text('OPERAND2', 50)], group],
    ['operator_and', 'boolean', [bool('OPERAND1'), bool('OPERAND2')]],
    ['operator_or', 'boolean', [bool('OPERAND1'), bool('OPERAND2')]],
    ['operator_not', 'boolean', [bool('OPERAND')], group],
    ['operator_mod', 'round', numbers],
    ['operator_round', 'round', [number('NUM')]],
    ['operator_mathop', 'round', [choice('OPERATOR', ...mathFunctions), number('NUM')], group],
    ['operator_min', 'round', numbers, extra],
    ['operator_max', 'round', numbers, extra],
    ['operator_clamp', 'round', [number('NUM'), number('MIN', 0), number('MAX', 100)], extra],
    ['operator_pi', 'round', [], extra]
  ],
  strings: [
    ['operator_join', 'round', [text('STRING1', '@OPERATORS_JOIN_APPLE'), text('STRING2', '@OPERATORS_JOIN_BANANA')]],
    ['operator_letter_of', 'round', [whole('LETTER', 1), text('STRING', '@OPERATORS_LETTEROF_APPLE')]],
    ['operator_length', 'round', [text('STRING', '@OPERATORS_LETTEROF_APPLE')]],
    [
      'operator_contains',
      'boolean',
      [text('STRING1', '@OPERATORS_LETTEROF_APPLE'), text('STRING2', '@OPERATORS_CONTAINS_LETTER')],
      group
    ],
    [
      'operator_letters_of',
      'round',
      [whole('LETTER1', 1), whole('LETTER2', 3), text('STRING', '@OPERATORS_LETTEROF_APPLE')],
      extra
    ],
    [
      'operator_index_of',
      'round',
      [text('SUBSTRING', '@OPERATORS_CONTAINS_LETTER'), text('STRING', '@OPERATORS_LETTEROF_APPLE')],
      extra
    ],
    [
      'operator_replace',
      'round',
      [
        text('SUBSTRING', '@OPERATORS_CONTAINS_LETTER'),
        text('STRING', '@OPERATORS_LETTEROF_APPLE'),
        text('REPLACE', '-')
      ],
      extra
    ],
    ['operator_repeat', 'round', [text('STRING', '@OPERATORS_LETTEROF_APPLE'), whole('REPEAT', 3)], extra],
    [
      'operator_change_case',
      'round',
      [
        text('STRING', '@OPERATORS_LETTEROF_APPLE'),
        choice('CASE', ['OPERATORS_CHANGECASE_UPPER', 'uppercase'], ['OPERATORS_CHANGECASE_LOWER', 'lowercase'])
      ],
      extra
    ],
    ['operator_trim', 'round', [text('STRING', '@OPERATORS_LETTEROF_APPLE')], extra],
    ['operator_newline', 'round', [], extra]
  ],
  data: [
    ['data_variable', 'round', [variable('VARIABLE', '')], monitored],
    ['data_setvariableto', 'stack', [variable('VARIABLE', ''), text('VALUE', 0)]],
    ['data_changevariableby', 'stack', [variable('VARIABLE', ''), number('VALUE', 1)]],
    ['data_showvariable', 'stack', [variable('VARIABLE', '')]],
    ['data_hidevariable', 'stack', [variable('VARIABLE', '')]]
  ],
  'data-lists': [
    ['data_listcontents', 'round', [list], monitored],
    ['data_addtolist', 'stack', [text('ITEM', '@DEFAULT_LIST_ITEM'), list], group],
    ['data_deleteoflist', 'stack', [integer('INDEX', 1), list]],
    ['data_deletealloflist', 'stack', [list]],
    ['data_insertatlist', 'stack', [text('ITEM', '@DEFAULT_LIST_ITEM'), integer('INDEX', 1), list]],
    ['data_replaceitemoflist', 'stack', [integer('INDEX', 1), list, text('ITEM', '@DEFAULT_LIST_ITEM')], group],
    ['data_itemoflist', 'round', [integer('INDEX', 1), list]],
    ['data_itemnumoflist', 'round', [text('ITEM', '@DEFAULT_LIST_ITEM'), list]],
    ['data_lengthoflist', 'round', [list]],
    ['data_listcontainsitem', 'boolean', [list, text('ITEM', '@DEFAULT_LIST_ITEM')], group],
    ['data_listjson', 'round', [list], {...extra, ...group}],
    ['data_showlist', 'stack', [list]],
    ['data_hidelist', 'stack', [list]],
    [
      'data_get_list_as',
      'round',
      [list, choice('FORMAT', ['DATA_LISTFORMAT_JSON', 'JSON'], ['DATA_LISTFORMAT_TEXT', 'TEXT'])],
      hidden
    ],
    ['data_set_list_to_array', 'stack', [list, text('ARRAY', '[]')], hidden]
  ],
  more: [['procedures_return', 'end', [text('VALUE', 1)], extra]],
  assets: [
    [
      'assets_load',
      'stack',
      [text('ASSET'), choice('KIND', ['ASSETS_KIND_COSTUME', 'costume'], ['ASSETS_KIND_SOUND', 'sound'])],
      extra
    ],
    ['assets_unload', 'stack', [text('ASSET')], extra],
    ['assets_unloadall', 'stack', [], {...extra, ...group}],
    [
      'assets_get',
      'round',
      [
        choice(
          'PROPERTY',
          ['ASSETS_PROPERTY_TEXT', 'text'],
          ['ASSETS_PROPERTY_DATAURI', 'data uri'],
          ['ASSETS_PROPERTY_BASE64', 'base64'],
          ['ASSETS_PROPERTY_URL', 'url'],
          ['ASSETS_PROPERTY_SIZE', 'size'],
          ['ASSETS_PROPERTY_FORMAT', 'format'],
          ['ASSETS_PROPERTY_FOLDER', 'folder']
        ),
        text('ASSET')
      ],
      extra
    ],
    ['assets_byte', 'round', [whole('INDEX', 1), text('ASSET')], extra],
    [
      'assets_check',
      'boolean',
      [text('ASSET'), choice('STATE', ['ASSETS_STATE_EXISTS', 'exists'], ['ASSETS_STATE_LOADED', 'loaded'])],
      {...extra, ...group}
    ],
    [
      'assets_set',
      'stack',
      [
        text('ASSET'),
        text('VALUE'),
        choice(
          'FORMAT',
          ['ASSETS_FORMAT_TEXT', 'text'],
          ['ASSETS_FORMAT_BASE64', 'base64'],
          ['ASSETS_FORMAT_URL', 'url']
        )
      ],
      extra
    ],
    ['assets_delete', 'stack', [text('ASSET')], {...extra, ...group}],
    ['assets_allnames', 'round', [], extra],
    ['assets_infolder', 'round', [text('FOLDER')], extra]
  ]
};

/**
 * `Object.entries` returns these keys in the order they are written, so the flat list keeps the
 * order of `rows`. It is built once, when the module loads.
 */
export const coreBlocks: readonly CoreBlock[] = Object.entries(rows).flatMap(([category, blocks]) =>
  blocks.map(([opcode, shape, parts, more = {}]): CoreBlock => {
    // Two properties get other names here because `monitored` and `hidden` are already constants
    // of this module. What remains after taking out the four is the place in the palette: for
    // `motion_turnleft` that is `only` "sprite" and `gap` 36, for `control_repeat` an empty
    // object.
    const {branches, loop, monitored: shown, hidden: old, ...palette} = more;
    // Settings that a row leaves out become undefined, not false or 0: `motion_movesteps` has
    // undefined `branches`. The category needs a cast because `Object.entries` knows keys only as
    // strings. Menus lose their place even without being marked as hidden, since they only ever
    // stand inside the input of another block.
    return {
      opcode,
      category: category as CoreCategory,
      shape,
      parts,
      branches,
      loop,
      monitored: shown,
      palette: old || shape === 'menu' ? undefined : palette
    };
  })
);

/**
 * Looked up after the opcode is in capitals and has its prefix changed, so entries on the left
 * begin with "OPERATORS_", never "OPERATOR_". The right side has to match the message tables to
 * the letter, including "SOUND_SETEFFECTO" with its single T. Only blocks whose key differs from
 * the plain rule need an entry.
 */
const renamed: Record<string, string> = {
  OPERATORS_LETTER_OF: 'OPERATORS_LETTEROF',
  OPERATORS_LETTERS_OF: 'OPERATORS_LETTERSOF',
  OPERATORS_INDEX_OF: 'OPERATORS_INDEXOF',
  OPERATORS_CHANGE_CASE: 'OPERATORS_CHANGECASE',
  SOUND_SETEFFECTTO: 'SOUND_SETEFFECTO',
  CONTROL_WAIT_UNTIL: 'CONTROL_WAITUNTIL',
  CONTROL_REPEAT_UNTIL: 'CONTROL_REPEATUNTIL',
  CONTROL_FOR_EACH: 'CONTROL_FOREACH',
  CONTROL_START_AS_CLONE: 'CONTROL_STARTASCLONE',
  CONTROL_CREATE_CLONE_OF: 'CONTROL_CREATECLONEOF',
  CONTROL_DELETE_THIS_CLONE: 'CONTROL_DELETETHISCLONE',
  CONTROL_INCR_COUNTER: 'CONTROL_INCRCOUNTER',
  CONTROL_CLEAR_COUNTER: 'CONTROL_CLEARCOUNTER',
  CONTROL_ALL_AT_ONCE: 'CONTROL_ALLATONCE',
  CONTROL_GET_COUNTER: 'CONTROL_COUNTER'
};

/** The key of a block's text in the message tables. It differs from the opcode for some blocks. */
export function messageKey(opcode: string): string {
  // Turns `operator_letter_of` into "OPERATORS_LETTER_OF", which the table then makes
  // "OPERATORS_LETTEROF". `motion_movesteps` only becomes "MOTION_MOVESTEPS".
  const key = opcode.toUpperCase().replace(/^OPERATOR_/, 'OPERATORS_');
  // Does not check that a message exists: an unknown opcode simply comes back in capitals, and the
  // caller has to deal with a missing text.
  return Object.hasOwn(renamed, key) ? renamed[key] : key;
}
