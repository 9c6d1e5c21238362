/*
 * Renders the card for how the packaged project runs: speed, limits, username and stage size.
 * Fields name their option by its path, while the card itself reads the record, the defaults and
 * the username to decide whether a hint or a warning is shown. Its reset hands a list of paths to
 * the settings, which put back those defaults and store the result.
 */
import {useTranslation} from '../locales/translate';
import {INFINITE_CLONES} from '../options';
import {Card} from '../page/card';
import {SETTINGS_MARK} from '../project/compact-project';
import {CheckboxOption, NumberField, RadioOption, SwitchOption, TextOption, useOptions, useSettings} from './fields';
import {cloudVariablesOf} from './project-settings';
import {FieldRow, Heading, Hint, Warning} from './rows';

/**
 * A comment can have several lines, and the mark counts only at the very end of one. A first line
 * of plain text and a second that ends with the mark qualify; a line with more text after the mark
 * does not.
 */
const holdsSettings = (comment: string): boolean => comment.split('\n').some(line => line.endsWith(SETTINGS_MARK));

/**
 * The switches hold option values, not ticks. The one for clones goes between INFINITE_CLONES and
 * 300, and the two that remove limits give false when on, because their options say that a limit
 * applies.
 */
export function RuntimeCard() {
  const translate = useTranslation();
  const settings = useSettings();
  // Renewing the settings puts other objects in both members, so they are read at each rendering
  // and not kept.
  const {defaults, record} = settings;
  // Compared with the default further down: the warning needs a changed name and at least one
  // cloud variable.
  const {username} = useOptions();
  return (
    <Card
      title={translate('options.runtimeOptions')}
      accent="#FFAB19"
      reset={() =>
        settings.reset([
          'turbo',
          'framerate',
          'interpolation',
          'highQualityPen',
          'maxClones',
          'fencing',
          'miscLimits',
          'stageWidth',
          'stageHeight',
          'resizeMode',
          'username'
        ])
      }
    >
      {record.project.analysis.stageComments.some(holdsSettings) && <Hint>{translate('options.storedWarning')}</Hint>}
      <CheckboxOption path="turbo" label="options.turbo" />
      <FieldRow name={translate('options.framerate')} help="custom-fps">
        <NumberField path="framerate" min={0} max={240} />
      </FieldRow>
      <CheckboxOption path="interpolation" label="options.interpolation" help="interpolation" />
      <CheckboxOption path="highQualityPen" label="options.highQualityPen" help="high-quality-pen" />
      <SwitchOption
        path="maxClones"
        label="options.infiniteClones"
        help="infinite-clones"
        on={INFINITE_CLONES}
        off={300}
      />
      <SwitchOption path="fencing" label="options.removeFencing" help="remove-fencing" on={false} off={true} />
      <SwitchOption path="miscLimits" label="options.removeMiscLimits" help="remove-limits" on={false} off={true} />
      <TextOption path="username" label="options.username" stacked />
      {username !== defaults.username && cloudVariablesOf(record).length > 0 && (
        <Warning>{translate('options.customUsernameWarning')}</Warning>
      )}
      <CheckboxOption path="closeWhenStopped" label="options.closeWhenStopped" />
      <Heading>{translate('options.stage')}</Heading>
      <FieldRow name={translate('options.stageSize')} help="custom-stage-size" isGroup>
        <NumberField path="stageWidth" min={1} max={4096} aria-label={`${translate('options.stageSize')} ↔`} />
        <span>×</span>
        <NumberField path="stageHeight" min={1} max={4096} aria-label={`${translate('options.stageSize')} ↕`} />
      </FieldRow>
      <RadioOption path="resizeMode" value="preserve-ratio" label="options.preserveRatio" />
      <RadioOption path="resizeMode" value="stretch" label="options.stretch" />
      <RadioOption
        path="resizeMode"
        value="dynamic-resize"
        label="options.dynamicResize"
        help="../packager/dynamic-stage-resize"
      />
    </Card>
  );
}
