import Ajv, {type ErrorObject, type ValidateFunction} from 'ajv';
import sb2Definitions from './sb2_definitions.json';
import sb2Project from './sb2_schema.json';
import sb2Sprite from './sprite2_schema.json';
import sb3Definitions from './sb3_definitions.json';
import sb3Project from './sb3_schema.json';
import sb3Sprite from './sprite3_schema.json';

export type ValidationErrors = ErrorObject[] | null | undefined;
/** Each is compiled when it is first read: most projects need one of them. */
export interface Validators {
  readonly sb3: ValidateFunction;
  readonly sb2: ValidateFunction;
}

function compile(definitions: object): Record<'project' | 'sprite', Validators> {
  // The schemas are older than the strict mode and say some things twice.
  // That they are schemas needs no check here, which would take as long as reading a small project.
  const ajv = new Ajv({strict: false, meta: false, validateSchema: false, schemas: [definitions, sb2Definitions]});
  const compiled = (sb3: object, sb2: object): Validators => ({
    get sb3() {
      return ajv.compile(sb3);
    },
    get sb2() {
      return ajv.compile(sb2);
    }
  });
  return {project: compiled(sb3Project, sb2Project), sprite: compiled(sb3Sprite, sb2Sprite)};
}

/** The schemas to the letter: what we write passes them. */
export const strictValidators = lazily(() => compile(sb3Definitions));

/**
 * For reading. List items may be anything, so looking at each of some hundred thousand is a waste; and equal costumes
 * or sounds, whose comparison grows with the square of their number, get distinct names when they are read. Whoever has
 * found what an input is need not look whether it is something else, too: only an empty one would be.
 */
export const readingValidators = lazily(() => {
  const definitions = JSON.parse(JSON.stringify(sb3Definitions).replaceAll('"oneOf"', '"anyOf"'));
  const {list, target, inputPrimitive} = definitions.definitions;
  delete list.items[1].items;
  delete target.properties.costumes.uniqueItems;
  delete target.properties.sounds.uniqueItems;
  for (const {$ref} of inputPrimitive.anyOf) definitions.definitions[$ref.split('/').at(-1)].minItems ??= 1;
  return compile(definitions);
});

function lazily<T>(make: () => T): () => T {
  let value: T | undefined;
  return () => (value ??= make());
}
