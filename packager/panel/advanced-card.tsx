/*
 * Shows the advanced options in a fold, which is open when `isInteresting` finds a change from the
 * defaults. Most rows read and write their option by its path. Two translate between the option
 * and what is on the screen: the texture row shows a number as a checkbox, and the extension
 * editor shows an array as lines of text.
 */
import {useState} from 'react';
import {useTranslation} from '../locales/translate';
import type {PackagerOptions} from '../options';
import {Card} from '../page/card';
import {CheckboxOption, TextAreaOption, TextOption, useOption, useOptions, useSettings} from './fields';
import fieldStyles from './fields.module.css';
import {getOption, type OptionPath} from './option-paths';
import {CheckboxRow, FieldRow, Fold, Hint, Warning} from './rows';

/** Whoever has changed one of these finds the fold open. */
const shownWhenChanged: OptionPath[] = [
  'compiler.enabled',
  'compiler.warpTimer',
  'bakeExtensions',
  'custom.css',
  'custom.js',
  'projectId',
  'packagedRuntime',
  'maxTextureDimension',
  'stripElectron'
];

/**
 * Extensions are judged by their number, as `!==` would call two equal arrays different. For the
 * same reason the paths in `shownWhenChanged` should lead to plain values, not to objects or
 * lists.
 */
const isInteresting = (options: PackagerOptions, defaults: PackagerOptions): boolean =>
  options.extensions.length > 0 ||
  shownWhenChanged.some(path => getOption(options, path) !== getOption(defaults, path));

export function AdvancedCard() {
  const translate = useTranslation();
  const settings = useSettings();
  const options = useOptions();
  // The checkbox is ticked for any size other than this one. Ticking stores the double, so a
  // default of 2048 would become 4096, and unticking stores the default again.
  const usualTexture = settings.defaults.maxTextureDimension;
  return (
    <Card
      title={translate('options.advancedOptions')}
      accent="#FF6680"
      reset={() =>
        settings.reset([
          'compiler',
          'extensions',
          'bakeExtensions',
          'custom',
          'projectId',
          'maxTextureDimension',
          'stripElectron'
        ])
      }
    >
      <Fold summary={translate('options.advancedSummary')} isOpen={isInteresting(options, settings.defaults)}>
        <CheckboxOption path="compiler.enabled" label="options.enableCompiler" help="disable-compiler" />
        <CheckboxOption path="compiler.warpTimer" label="options.warpTimer" help="warp-timer" />
        <ExtensionListEditor />
        <Warning>{translate('options.customExtensionsSecurity')}</Warning>
        <CheckboxOption path="bakeExtensions" label="options.bakeExtensions" />
        <TextAreaOption path="custom.css" label="options.customCSS" />
        <TextAreaOption path="custom.js" label="options.customJS" />
        <TextOption path="custom.csp" label="options.customCSP" stacked />
        <TextOption path="projectId" label="options.projectId" />
        <Hint>{translate('options.projectIdHelp')}</Hint>
        <CheckboxOption path="packagedRuntime" label="options.packagedRuntime" />
        <CheckboxRow
          name={translate('options.maxTextureDimension')}
          checked={options.maxTextureDimension !== usualTexture}
          onChange={isLarger => settings.set('maxTextureDimension', usualTexture * (isLarger ? 2 : 1))}
        />
        {options.target.includes('electron') && <CheckboxOption path="stripElectron" label="options.stripElectron" />}
      </Fold>
    </Card>
  );
}

/**
 * Blank lines and outer spaces are dropped: the lines ` a `, an empty one and `b` give `a` and
 * `b`.
 */
const toList = (text: string): string[] =>
  text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);

/** One address a line. Its text stays as it is typed, also while a line is still empty. */
function ExtensionListEditor() {
  const [extensions, set] = useOption('extensions');
  const [typed, setTyped] = useState('');
  const listed = extensions.join('\n');
  // The typed text is shown as long as it stands for the stored list. If the list is changed
  // elsewhere, as by the card's reset, the two differ and the stored list is shown instead.
  const isTyped = toList(typed).join('\n') === listed;
  return (
    <FieldRow name={useTranslation()('options.customExtensions')} help="../building-extensions/introduction" stacked>
      <textarea
        className={`field ${fieldStyles.code}`}
        spellCheck={false}
        value={isTyped ? typed : listed}
        onChange={({target: {value}}) => {
          setTyped(value);
          // Stores only a real change of the list; a new empty line alters just the typed text.
          if (toList(value).join('\n') !== listed) set(toList(value));
        }}
      />
    </FieldRow>
  );
}
