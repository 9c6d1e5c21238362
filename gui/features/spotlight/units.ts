/*
 * Answers typed questions about units, such as "5 km to mi", with a rounded number and the unit's
 * short name. The question is split into a number and two unit names, both are looked up within
 * one kind, and the value goes through that kind's base unit. Thus each unit needs only its own
 * two functions.
 */
import {QUESTION_PREFIX} from './calculator';

interface Unit {
  /** The first one is shown. */
  names: readonly string[];
  /** Into the first unit of its kind, and back. */
  toBase: (value: number) => number;
  fromBase: (value: number) => number;
}

const unit = (factor: number, ...names: string[]): Unit => ({
  names,
  toBase: value => value * factor,
  fromBase: value => value / factor
});
/** Where the smaller unit has the round number. */
const part = (divisor: number, ...names: string[]): Unit => ({
  names,
  toBase: value => value / divisor,
  fromBase: value => value * divisor
});

/**
 * Names must be lower case, as the query is lowered before the lookup. The base of each kind is
 * the unit with factor 1, wherever it stands: m, c, kg, s and deg.
 */
const kinds: ReadonlyArray<readonly Unit[]> = [
  [
    part(1000, 'mm', 'millimeter', 'millimeters', 'millimetre', 'millimetres'),
    part(100, 'cm', 'centimeter', 'centimeters', 'centimetre', 'centimetres'),
    unit(1, 'm', 'meter', 'meters', 'metre', 'metres'),
    unit(1000, 'km', 'kilometer', 'kilometers', 'kilometre', 'kilometres'),
    unit(0.0254, 'in', 'inch', 'inches', '"'),
    unit(0.3048, 'ft', 'foot', 'feet', "'"),
    unit(0.9144, 'yd', 'yard', 'yards'),
    unit(1609.344, 'mi', 'mile', 'miles')
  ],
  [
    unit(1, 'c', 'celsius', '°c', 'celcius'),
    {names: ['f', 'fahrenheit', '°f', 'farenheit'], toBase: f => (5 * (f - 32)) / 9, fromBase: c => (9 * c) / 5 + 32},
    {names: ['k', 'kelvin'], toBase: k => k - 273.15, fromBase: c => c + 273.15}
  ],
  [
    part(1e6, 'mg', 'milligram', 'milligrams'),
    part(1000, 'g', 'gram', 'grams'),
    unit(1, 'kg', 'kilogram', 'kilograms', 'kilo', 'kilos'),
    unit(0.0283495, 'oz', 'ounce', 'ounces'),
    unit(0.453592, 'lb', 'lbs', 'pound', 'pounds'),
    unit(1000, 'ton', 'tons', 'tonne', 'tonnes')
  ],
  [
    part(1000, 'ms', 'millisecond', 'milliseconds'),
    unit(1, 's', 'sec', 'second', 'seconds'),
    unit(60, 'min', 'minute', 'minutes'),
    unit(3600, 'hr', 'hour', 'hours', 'h'),
    unit(86400, 'day', 'days', 'd'),
    unit(604800, 'week', 'weeks', 'wk')
  ],
  [
    unit(1, 'deg', 'degree', 'degrees', '°'),
    unit(180 / Math.PI, 'rad', 'radian', 'radians'),
    unit(0.9, 'grad', 'gradian', 'gradians')
  ]
];

/**
 * In "6 ft in" the last word is the unit: the optional "in" needs a space and another word after
 * it.
 */
const QUESTION = /^([\d.]+)\s*([a-z°'"]+)\s+(?:(?:in|to|as)\s+)?([a-z°'"]+)$/;

/** The answer to a question like "1 in to cm": "2.54 cm"; or null. */
export function convertUnits(query: string): string | null {
  const [, digits, from, to] = QUESTION.exec(query.toLowerCase().trim().replace(QUESTION_PREFIX, '')) ?? [];
  // No match leaves the digits undefined, which gives NaN just as "." does. From "1.2.3" it reads
  // 1.2.
  const value = parseFloat(digits);
  if (Number.isNaN(value)) return null;
  for (const units of kinds) {
    const source = units.find(({names}) => names.includes(from));
    const target = units.find(({names}) => names.includes(to));
    // 1 in is 0.0254 m and so 2.54 cm; Number drops the zeros of "2.5400".
    if (source && target) return `${Number(target.fromBase(source.toBase(value)).toFixed(4))} ${target.names[0]}`;
  }
  return null;
}
