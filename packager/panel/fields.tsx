/*
 * Binds form controls to single settings of a project, each named by a path such as
 * `cursor.center.x`. A row calls `useOption`, which reads the value out of the current options and
 * writes a new one through the `ProjectSettings` found in the context. No row keeps a copy of its
 * own, so what it shows is what the settings hold. The components work only below a provider of
 * `SettingsContext`, which `OptionsPanel` sets up.
 */
import {createContext, useContext, type InputHTMLAttributes} from 'react';
import {SelectMenu} from '../../ui/controls/select-menu';
import {useSetting} from '../../ui/preferences/setting';
import {useTranslation, type MessageId} from '../locales/translate';
import type {PackagerOptions} from '../options';
import styles from './fields.module.css';
import {ImagePicker} from './image-picker';
import {getOption, type OptionAt, type OptionPath, type PathOf} from './option-paths';
import type {ImagePath, ProjectSettings} from './project-settings';
import {CheckboxRow, FieldRow, RadioRow} from './rows';

/** Rows that show one setting of the project, and change it at once. */

export const SettingsContext = createContext<ProjectSettings | null>(null);
/**
 * The context defaults to null, and the assertion hides that from the types: outside a provider
 * this returns null, and the first access to a member fails.
 */
export const useSettings = (): ProjectSettings => useContext(SettingsContext)!;
export const useOptions = (): PackagerOptions => useSetting(useSettings().options);

/**
 * The path fixes the type of both halves of the pair, so a row for a boolean path cannot store a
 * text. Reading walks the whole options object along the path; writing goes to the settings, not
 * to that object.
 */
export function useOption<Path extends OptionPath>(
  path: Path
): [value: OptionAt<Path>, set: (value: OptionAt<Path>) => void] {
  const settings = useSettings();
  return [getOption(useOptions(), path), value => settings.set(path, value)];
}

interface RowProps<Path extends OptionPath> {
  path: Path;
  label: MessageId;
  help?: string;
}

interface SwitchProps<Path extends OptionPath> extends RowProps<Path> {
  /** What is stored when the box is ticked, and when it is not. */
  on: OptionAt<Path>;
  off: OptionAt<Path>;
}

/** `on` decides whether the box is ticked. */
export function SwitchOption<Path extends OptionPath>({path, label, help, on, off}: SwitchProps<Path>) {
  // Ticked means strictly equal to `on`, so both values should be primitives. A stored value that
  // is neither `on` nor `off` shows as unticked, and ticking replaces it.
  const [value, set] = useOption(path);
  const name = useTranslation()(label);
  return <CheckboxRow name={name} help={help} checked={value === on} onChange={checked => set(checked ? on : off)} />;
}

export const CheckboxOption = (props: RowProps<PathOf<boolean>>) => <SwitchOption {...props} on={true} off={false} />;

/**
 * `value` and `onChange` are left out because the row supplies them from the setting; other
 * attributes of an input, such as `placeholder`, may be passed through.
 */
interface TextProps
  extends RowProps<PathOf<string>>, Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange'> {
  stacked?: boolean;
}

/**
 * The passed attributes are spread after the class and the spelling switch, which they may
 * replace, but before `value` and `onChange`, so the binding to the setting stays.
 */
export function TextOption({path, label, stacked, ...input}: TextProps) {
  const [value, set] = useOption(path);
  return (
    <FieldRow name={useTranslation()(label)} stacked={stacked}>
      <input
        className={`field ${styles.field}`}
        spellCheck={false}
        {...input}
        value={value}
        onChange={event => set(event.target.value)}
      />
    </FieldRow>
  );
}

export function TextAreaOption({path, label}: RowProps<PathOf<string>>) {
  const [value, set] = useOption(path);
  return (
    <FieldRow name={useTranslation()(label)} stacked>
      <textarea
        className={`field ${styles.code}`}
        spellCheck={false}
        value={value}
        onChange={event => set(event.target.value)}
      />
    </FieldRow>
  );
}

/**
 * The bounds reach the input as attributes only and do not limit what is stored.
 */
interface NumberFieldProps {
  path: PathOf<number>;
  min: number;
  max?: number;
  'aria-label'?: string;
}

/** Stores whatever is typed; what is out of bounds is only marked. */
export function NumberField({path, ...input}: NumberFieldProps) {
  // An emptied field is stored as null, although the type says number: `Number('')` would be 0,
  // and the 0 would jump into the field while the user is still typing. Code that reads such a
  // setting has to expect null; `merge` replaces it by the default.
  const [value, set] = useOption(path);
  return (
    <input
      type="number"
      className={`field field-number ${styles.field} ${styles.number}`}
      {...input}
      value={value ?? ''}
      onChange={event => set((event.target.value === '' ? null : Number(event.target.value)) as number)}
    />
  );
}

interface ChoiceProps<Path extends OptionPath> extends RowProps<Path> {
  value: OptionAt<Path>;
}

/**
 * Rows with the same path form one group, as the path is the group's name. Each compares the
 * setting with its own value, so a stored value that no row has leaves the group without a choice.
 */
export function RadioOption<Path extends OptionPath>({path, value, label, help}: ChoiceProps<Path>) {
  const [chosen, set] = useOption(path);
  const name = useTranslation()(label);
  return <RadioRow group={path} name={name} help={help} checked={chosen === value} onChange={() => set(value)} />;
}

export type Choices<Value extends string> = ReadonlyArray<readonly [value: Value, label: MessageId]>;

interface SelectProps<Value extends string> {
  choices: Choices<Value>;
  value: string;
  onChange: (value: Value) => void;
  label: string;
  /** Leaves room for a text beside it. */
  short?: boolean;
}

/**
 * `value` is a plain string, while `onChange` promises one of the choices. The cast holds as long
 * as the menu reports only values from the options built here.
 */
export function Select<Value extends string>({choices, value, onChange, label, short}: SelectProps<Value>) {
  const translate = useTranslation();
  return (
    <SelectMenu
      className={short ? styles.short : styles.select}
      ariaLabel={label}
      placeholder=""
      options={choices.map(([value, label]) => ({value, label: translate(label)}))}
      value={value}
      onChange={value => onChange(value as Value)}
    />
  );
}

/**
 * Choices are checked against the setting's own type, so a value that the path cannot hold is a
 * compile error.
 */
interface SelectOptionProps<Path extends PathOf<string>> extends RowProps<Path> {
  choices: Choices<OptionAt<Path> & string>;
  stacked?: boolean;
}

export function SelectOption<Path extends PathOf<string>>({path, label, choices, stacked}: SelectOptionProps<Path>) {
  const [value, set] = useOption(path);
  const name = useTranslation()(label);
  return (
    <FieldRow name={name} isGroup stacked={stacked}>
      <Select choices={choices} value={value} onChange={set} label={name} />
    </FieldRow>
  );
}

/**
 * An event that repeats the current colour is dropped, so it does not count as a change of the
 * settings.
 */
export function ColorOption({path, label}: RowProps<PathOf<string>>) {
  const [value, set] = useOption(path);
  return (
    <label className={styles.color}>
      <input type="color" value={value} onChange={event => event.target.value !== value && set(event.target.value)} />
      {useTranslation()(label)}
    </label>
  );
}

interface ImageProps {
  path: ImagePath;
  sizes?: readonly number[];
}

/**
 * `ImagePath` admits only paths of images, whose value is a file or null; null stands for no
 * image.
 */
export function ImageField({path, sizes}: ImageProps) {
  const [file, set] = useOption(path);
  return <ImagePicker file={file} onChange={set} sizes={sizes} />;
}
