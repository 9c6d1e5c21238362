/*
 * Translates the commands of Scratch 2 blocks into Scratch 3 opcodes, together with a description
 * of what each argument becomes. The text tables are parsed once, when the module loads: readRows
 * splits them into lines and readArgument reads each argument, and the results are merged into
 * sb2BlockMap. lookUpBlock is the way in for a stored block: it tries the map first, then treats a
 * command with a separator as one of an extension, and otherwise warns and answers null. Rows in
 * the map are shared between lookups, so callers must not change them.
 */
import {vmLog as log} from '../../common/logger';

/**
 * What the elements of a Scratch 2 block array behind the command become. An empty description takes one and drops it.
 */
export type ArgumentDescription =
  | {type: 'input'; inputName: string; inputOp?: string; variableType?: string}
  | {type: 'field'; fieldName: string; variableType?: string}
  | {type?: undefined};
export interface BlockRow {
  opcode: string;
  /**
   * Goes by position: entry 0 describes the first element behind the command, which is block[1].
   * It is empty for blocks without arguments.
   */
  argMap: ArgumentDescription[];
}
/**
 * The command comes first and its arguments follow in the order of Scratch 2, which the rows below
 * have to keep.
 */
export type Scratch2Block = [command: string, ...args: any[]];

/**
 * Command to opcode and arguments: NAME:kind is an input and the shadow behind it, @NAME a field, and "-" nothing.
 * Fields of variables, lists and messages name their type behind the equals sign.
 */
const CORE = `
forward: | motion_movesteps STEPS:math_number
turnRight: | motion_turnright DEGREES:math_number
turnLeft: | motion_turnleft DEGREES:math_number
heading: | motion_pointindirection DIRECTION:math_angle
pointTowards: | motion_pointtowards TOWARDS:motion_pointtowards_menu
gotoX:y: | motion_gotoxy X:math_number Y:math_number
gotoSpriteOrMouse: | motion_goto TO:motion_goto_menu
glideSecs:toX:y:elapsed:from: | motion_glidesecstoxy SECS:math_number X:math_number Y:math_number
changeXposBy: | motion_changexby DX:math_number
xpos: | motion_setx X:math_number
changeYposBy: | motion_changeyby DY:math_number
ypos: | motion_sety Y:math_number
bounceOffEdge | motion_ifonedgebounce
setRotationStyle | motion_setrotationstyle @STYLE
xpos | motion_xposition
ypos | motion_yposition
heading | motion_direction
scrollRight | motion_scroll_right DISTANCE:math_number
scrollUp | motion_scroll_up DISTANCE:math_number
scrollAlign | motion_align_scene @ALIGNMENT
xScroll | motion_xscroll
yScroll | motion_yscroll
say:duration:elapsed:from: | looks_sayforsecs MESSAGE:text SECS:math_number
say: | looks_say MESSAGE:text
think:duration:elapsed:from: | looks_thinkforsecs MESSAGE:text SECS:math_number
think: | looks_think MESSAGE:text
show | looks_show
hide | looks_hide
hideAll | looks_hideallsprites
lookLike: | looks_switchcostumeto COSTUME:looks_costume
nextCostume | looks_nextcostume
startScene | looks_switchbackdropto BACKDROP:looks_backdrops
startSceneAndWait | looks_switchbackdroptoandwait BACKDROP:looks_backdrops
nextScene | looks_nextbackdrop
changeGraphicEffect:by: | looks_changeeffectby @EFFECT CHANGE:math_number
setGraphicEffect:to: | looks_seteffectto @EFFECT VALUE:math_number
filterReset | looks_cleargraphiceffects
changeSizeBy: | looks_changesizeby CHANGE:math_number
setSizeTo: | looks_setsizeto SIZE:math_number
changeStretchBy: | looks_changestretchby CHANGE:math_number
setStretchTo: | looks_setstretchto STRETCH:math_number
comeToFront | looks_gotofrontback
goBackByLayers: | looks_goforwardbackwardlayers NUM:math_integer
costumeIndex | looks_costumenumbername
costumeName | looks_costumenumbername
backgroundIndex | looks_backdropnumbername
sceneName | looks_backdropnumbername
scale | looks_size
playSound: | sound_play SOUND_MENU:sound_sounds_menu
doPlaySoundAndWait | sound_playuntildone SOUND_MENU:sound_sounds_menu
stopAllSounds | sound_stopallsounds
changeVolumeBy: | sound_changevolumeby VOLUME:math_number
setVolumeTo: | sound_setvolumeto VOLUME:math_number
volume | sound_volume
playDrum | music_playDrumForBeats DRUM:music.menu.DRUM BEATS:math_number
drum:duration:elapsed:from: | music_midiPlayDrumForBeats DRUM:math_number BEATS:math_number
rest:elapsed:from: | music_restForBeats BEATS:math_number
noteOn:duration:elapsed:from: | music_playNoteForBeats NOTE:note BEATS:math_number
instrument: | music_setInstrument INSTRUMENT:music.menu.INSTRUMENT
midiInstrument: | music_midiSetInstrument INSTRUMENT:math_number
changeTempoBy: | music_changeTempo TEMPO:math_number
setTempoTo: | music_setTempo TEMPO:math_number
tempo | music_getTempo
clearPenTrails | pen_clear
stampCostume | pen_stamp
putPenDown | pen_penDown
putPenUp | pen_penUp
penColor: | pen_setPenColorToColor COLOR:colour_picker
changePenHueBy: | pen_changePenHueBy HUE:math_number
setPenHueTo: | pen_setPenHueToNumber HUE:math_number
changePenShadeBy: | pen_changePenShadeBy SHADE:math_number
setPenShadeTo: | pen_setPenShadeToNumber SHADE:math_number
changePenSizeBy: | pen_changePenSizeBy SIZE:math_number
penSize: | pen_setPenSizeTo SIZE:math_number
senseVideoMotion | videoSensing_videoOn ATTRIBUTE:videoSensing.menu.ATTRIBUTE SUBJECT:videoSensing.menu.SUBJECT
setVideoState | videoSensing_videoToggle VIDEO_STATE:videoSensing.menu.VIDEO_STATE
setVideoTransparency | videoSensing_setVideoTransparency TRANSPARENCY:math_number
whenGreenFlag | event_whenflagclicked
whenKeyPressed | event_whenkeypressed @KEY_OPTION
whenClicked | event_whenthisspriteclicked
whenSceneStarts | event_whenbackdropswitchesto @BACKDROP
whenIReceive | event_whenbroadcastreceived @BROADCAST_OPTION=broadcast_msg
broadcast: | event_broadcast BROADCAST_INPUT:event_broadcast_menu=broadcast_msg
doBroadcastAndWait | event_broadcastandwait BROADCAST_INPUT:event_broadcast_menu=broadcast_msg
wait:elapsed:from: | control_wait DURATION:math_positive_number
doRepeat | control_repeat TIMES:math_whole_number SUBSTACK:substack
doForever | control_forever SUBSTACK:substack
doIf | control_if CONDITION:boolean SUBSTACK:substack
doIfElse | control_if_else CONDITION:boolean SUBSTACK:substack SUBSTACK2:substack
doWaitUntil | control_wait_until CONDITION:boolean
doUntil | control_repeat_until CONDITION:boolean SUBSTACK:substack
doWhile | control_while CONDITION:boolean SUBSTACK:substack
doForLoop | control_for_each @VARIABLE= VALUE:text SUBSTACK:substack
stopScripts | control_stop @STOP_OPTION
whenCloned | control_start_as_clone
createCloneOf | control_create_clone_of CLONE_OPTION:control_create_clone_of_menu
deleteClone | control_delete_this_clone
COUNT | control_get_counter
INCR_COUNT | control_incr_counter
CLR_COUNT | control_clear_counter
warpSpeed | control_all_at_once SUBSTACK:substack
touching: | sensing_touchingobject TOUCHINGOBJECTMENU:sensing_touchingobjectmenu
touchingColor: | sensing_touchingcolor COLOR:colour_picker
color:sees: | sensing_coloristouchingcolor COLOR:colour_picker COLOR2:colour_picker
distanceTo: | sensing_distanceto DISTANCETOMENU:sensing_distancetomenu
doAsk | sensing_askandwait QUESTION:text
answer | sensing_answer
keyPressed: | sensing_keypressed KEY_OPTION:sensing_keyoptions
mousePressed | sensing_mousedown
mouseX | sensing_mousex
mouseY | sensing_mousey
soundLevel | sensing_loudness
isLoud | sensing_loud
timer | sensing_timer
timerReset | sensing_resettimer
getAttribute:of: | sensing_of @PROPERTY OBJECT:sensing_of_object_menu
timeAndDate | sensing_current @CURRENTMENU
timestamp | sensing_dayssince2000
getUserName | sensing_username
getUserId | sensing_userid
+ | operator_add NUM1:math_number NUM2:math_number
- | operator_subtract NUM1:math_number NUM2:math_number
* | operator_multiply NUM1:math_number NUM2:math_number
/ | operator_divide NUM1:math_number NUM2:math_number
randomFrom:to: | operator_random FROM:math_number TO:math_number
< | operator_lt OPERAND1:text OPERAND2:text
= | operator_equals OPERAND1:text OPERAND2:text
> | operator_gt OPERAND1:text OPERAND2:text
& | operator_and OPERAND1:boolean OPERAND2:boolean
\\| | operator_or OPERAND1:boolean OPERAND2:boolean
&& | operator_and OPERAND1:boolean OPERAND2:boolean
|| | operator_or OPERAND1:boolean OPERAND2:boolean
not | operator_not OPERAND:boolean
concatenate:with: | operator_join STRING1:text STRING2:text
letter:of: | operator_letter_of LETTER:math_whole_number STRING:text
stringLength: | operator_length STRING:text
% | operator_mod NUM1:math_number NUM2:math_number
rounded | operator_round NUM:math_number
computeFunction:of: | operator_mathop @OPERATOR NUM:math_number
readVariable | data_variable @VARIABLE=
getVar: | data_variable @VARIABLE=
setVar:to: | data_setvariableto @VARIABLE= VALUE:text
changeVar:by: | data_changevariableby @VARIABLE= VALUE:math_number
showVariable: | data_showvariable @VARIABLE=
hideVariable: | data_hidevariable @VARIABLE=
contentsOfList: | data_listcontents @LIST=list
append:toList: | data_addtolist ITEM:text @LIST=list
deleteLine:ofList: | data_deleteoflist INDEX:math_integer @LIST=list
insert:at:ofList: | data_insertatlist ITEM:text INDEX:math_integer @LIST=list
setLine:ofList:to: | data_replaceitemoflist INDEX:math_integer @LIST=list ITEM:text
getLine:ofList: | data_itemoflist INDEX:math_integer @LIST=list
lineCountOfList: | data_lengthoflist @LIST=list
list:contains: | data_listcontainsitem @LIST=list ITEM:text
showList: | data_showlist @LIST=list
hideList: | data_hidelist @LIST=list
procDef | procedures_definition
getParam | argument_reporter_string_number @VALUE
call | procedures_call`;

/**
 * Commands stand here without the extension's name; sb2BlockMap puts it in front of each.
 */
const WEDO2 = `
motorOnFor | wedo2_motorOnFor MOTOR_ID:wedo2_menu_MOTOR_ID DURATION:math_number
motorOn | wedo2_motorOn MOTOR_ID:wedo2_menu_MOTOR_ID
motorOff | wedo2_motorOff MOTOR_ID:wedo2_menu_MOTOR_ID
startMotorPower | wedo2_startMotorPower MOTOR_ID:wedo2_menu_MOTOR_ID POWER:math_number
setMotorDirection | wedo2_setMotorDirection MOTOR_ID:wedo2_menu_MOTOR_ID MOTOR_DIRECTION:wedo2_menu_MOTOR_DIRECTION
setLED | wedo2_setLightHue HUE:math_number
playNote | wedo2_playNoteFor NOTE:math_number DURATION:math_number
whenDistance | wedo2_whenDistance OP:wedo2_menu_OP REFERENCE:math_number
whenTilted | wedo2_whenTilted TILT_DIRECTION_ANY:wedo2_menu_TILT_DIRECTION_ANY
getDistance | wedo2_getDistance
isTilted | wedo2_isTilted TILT_DIRECTION_ANY:wedo2_menu_TILT_DIRECTION_ANY
getTilt | wedo2_getTiltAngle TILT_DIRECTION:wedo2_menu_TILT_DIRECTION`;

/**
 * The control character that can stand between an extension's name and its command. A dot is
 * accepted in its place.
 */
const UNIT_SEPARATOR = '\u001f';

function readArgument(text: string): ArgumentDescription {
  // The empty description still takes up a position, so the arguments behind it stay lined up with
  // their own descriptions.
  if (text === '-') return {};
  const [description, variableType] = text.split('=');
  const type = variableType === undefined ? {} : {variableType};
  if (description.startsWith('@')) return {type: 'field', fieldName: description.slice(1), ...type};
  const [inputName, inputOp] = description.split(':');
  return {type: 'input', inputName, inputOp, ...type};
}

/**
 * Turns a table into pairs that Object.fromEntries can take. The trim is needed because the text
 * starts with a line break, which would otherwise make an empty first row.
 */
function readRows(table: string): Array<[command: string, row: BlockRow]> {
  return table
    .trim()
    .split('\n')
    .map(line => {
      // The search runs from the end because a command may itself contain bars, as || does, while
      // opcodes and arguments have none.
      const at = line.lastIndexOf(' | ');
      // Single spaces separate the words, so a doubled space would produce an argument with an
      // empty name. A row with an opcode alone leaves args empty.
      const [opcode, ...args] = line.slice(at + 3).split(' ');
      // The backslash written before a lone bar is taken off here, so that the key is the bare
      // command. Only the first one in a command goes.
      return [line.slice(0, at).replace('\\', ''), {opcode, argMap: args.map(readArgument)}];
    });
}

/** One hat in Scratch 2, two in Scratch 3. */
function whenSensorGreaterThan([, sensor]: Scratch2Block): BlockRow {
  // For video motion the opcode already says which sensor is meant, so "-" swallows the name and
  // the threshold becomes REFERENCE. For other sensors the name is kept as a field and the
  // threshold becomes VALUE.
  return sensor === 'video motion'
    ? {opcode: 'videoSensing_whenMotionGreaterThan', argMap: ['-', 'REFERENCE:math_number'].map(readArgument)}
    : {opcode: 'event_whengreaterthan', argMap: ['@WHENGREATERTHANMENU', 'VALUE:math_number'].map(readArgument)};
}

/**
 * Most entries are fixed rows; a function stands where the opcode depends on the arguments, and
 * lookUpBlock calls it with the whole block. Each WeDo command is entered twice, once for each
 * separator, with both keys leading to the same row. These full keys matter because the name "LEGO
 * WeDo 2.0" contains a dot itself, at which the general splitting in lookUpBlock would cut.
 */
export const sb2BlockMap: Readonly<Record<string, BlockRow | ((block: Scratch2Block) => BlockRow)>> = {
  ...Object.fromEntries(readRows(CORE)),
  ...Object.fromEntries(
    readRows(WEDO2).flatMap(([command, row]) =>
      [UNIT_SEPARATOR, '.'].map(separator => [`LEGO WeDo 2.0${separator}${command}`, row])
    )
  ),
  whenSensorGreaterThan
};

/** The id under which the extension of a Scratch 2 project is known. */
export function generateExtensionId(displayName: string): string {
  // Drops everything but ASCII letters and digits, so "My Ext-1" becomes sbxmyext1. Names that
  // differ only in case or punctuation share one id. The underscore is removed too, which keeps it
  // free to divide the id from the operation in an opcode.
  return `sbx${displayName.replace(/[^A-Za-z0-9]/g, '').toLowerCase()}`;
}

/**
 * Inputs of extension blocks have no names in Scratch 2, so their position serves as one, counted
 * from 0 without the command.
 */
export function argumentIndexToId(index: number): string {
  return String(index);
}

/**
 * Answers the row for a block, or null for a command that nothing here explains; callers have to
 * deal with null. The block's arguments matter for rows made by a function and for extension
 * blocks, whose argMap gets as many entries as the block has arguments.
 */
export function lookUpBlock(block: Scratch2Block): BlockRow | null {
  const command = String(block[0]);
  // Commands come from the file, so one such as "constructor" must not find what objects inherit.
  if (Object.hasOwn(sb2BlockMap, command)) {
    const row = sb2BlockMap[command];
    return typeof row === 'function' ? row(block) : row;
  }
  // Both separators are made alike before the split. "My Ext.go" gives the extension "My Ext" and
  // the operation "go", and from them the opcode sbxmyext_go. Parts behind a second separator are
  // ignored.
  const [extension, operation] = command.replaceAll(UNIT_SEPARATOR, '.').split('.');
  // Without a separator there is no second part, and the command is unknown rather than one of an
  // extension.
  if (operation !== undefined) {
    return {
      opcode: `${generateExtensionId(extension)}_${operation}`,
      argMap: block.slice(1).map((_, i) => ({type: 'input', inputName: argumentIndexToId(i), inputOp: 'text'}))
    };
  }
  log.warn(`Couldn't find SB2 block: ${command}`);
  return null;
}
