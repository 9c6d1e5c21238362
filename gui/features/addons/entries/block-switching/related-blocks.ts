/** Blocks that can take each other's place, by the setting that offers them. */
const groups: Record<string, string[]> = {
  motion: [
    'motion_turnright motion_turnleft',
    'motion_changexby motion_changeyby motion_setx motion_sety',
    'motion_gotoxy motion_glidesecstoxy',
    'motion_goto motion_glideto',
    'motion_xposition motion_yposition motion_direction'
  ],
  looks: [
    'looks_say looks_sayforsecs looks_think looks_thinkforsecs',
    'looks_changesizeby looks_setsizeto',
    'looks_changeeffectby looks_seteffectto',
    'looks_show looks_hide',
    'looks_nextcostume looks_nextbackdrop',
    'looks_switchbackdropto looks_switchbackdroptoandwait',
    'looks_costumenumbername looks_backdropnumbername'
  ],
  sound: [
    'sound_play sound_playuntildone',
    'sound_changeeffectby sound_seteffectto',
    'sound_changevolumeby sound_setvolumeto'
  ],
  event: [
    'event_broadcast event_broadcastandwait',
    'event_whenflagclicked event_whenthisspriteclicked event_whenstageclicked'
  ],
  control: ['control_if control_if_else', 'control_repeat_until control_while', 'control_repeat control_forever'],
  operator: [
    'operator_add operator_subtract operator_multiply operator_divide operator_mod operator_min operator_max',
    'operator_gt operator_lt operator_equals',
    'operator_and operator_or'
  ],
  sensing: ['sensing_mousex sensing_mousey', 'sensing_stagewidth sensing_stageheight'],
  data: [
    'data_setvariableto data_changevariableby',
    'data_showvariable data_hidevariable',
    'data_showlist data_hidelist',
    'data_addtolist data_insertatlist data_replaceitemoflist',
    'data_deleteoflist data_deletealloflist',
    'data_itemoflist data_itemnumoflist'
  ],
  extension: [
    'pen_penDown pen_penUp',
    'pen_changePenColorParamBy pen_setPenColorParamTo',
    'pen_changePenHueBy pen_setPenHueToNumber',
    'pen_changePenShadeBy pen_setPenShadeToNumber',
    'pen_changePenSizeBy pen_setPenSizeTo'
  ]
};

/**
 * Turns the groups into an index by opcode, so that a lookup needs no search. For sound_play it
 * holds the setting sound and the opcodes sound_play and sound_playuntildone. The blocks of one
 * line share one array, with the block itself in it, in the order in which the menu lists them. An
 * opcode in two lines would keep only the later entry, since a map has one value for a key, so
 * each belongs in a single line.
 */
const related = new Map(
  Object.entries(groups).flatMap(([setting, lists]) =>
    lists.flatMap(list => {
      // Splits at single spaces; a double one would add an empty opcode.
      const opcodes = list.split(' ');
      return opcodes.map(opcode => [opcode, {setting, opcodes}] as const);
    })
  )
);

/**
 * Gives undefined for a block without relatives, which the menu takes as nothing to offer. The
 * array is the index's own, so callers must not change it.
 */
export const relatedTo = (opcode: string): {setting: string; opcodes: string[]} | undefined => related.get(opcode);
