/*
 * Sets how a project's cloud variables are handled: one mode for them all or, with `custom`, one
 * for each name. The names come from the loaded project's record, and a project without any gets a
 * short note in place of the settings. The fields all write into the `cloudVariables` options, and
 * the card's reset puts back that whole group.
 */
import {useTranslation} from '../locales/translate';
import type {CloudVariableMode} from '../options';
import {Card} from '../page/card';
import {CheckboxOption, Select, SelectOption, TextOption, useOption, useSettings, type Choices} from './fields';
import {cloudVariablesOf} from './project-settings';
import {Hint, Row, Warning} from './rows';

const modes: Choices<CloudVariableMode> = [
  ['ws', 'options.cloudVariables-ws'],
  ['local', 'options.cloudVariables-local'],
  ['', 'options.cloudVariables-ignore']
];
/**
 * `custom` is offered only for the project as a whole. The rows of the single variables use
 * `modes`, so a variable cannot itself be `custom`.
 */
const modesOfAll: Choices<CloudVariableMode | 'custom'> = [...modes, ['custom', 'options.cloudVariables-custom']];

export function CloudCard() {
  const translate = useTranslation();
  const settings = useSettings();
  const names = cloudVariablesOf(settings.record);
  const title = translate('options.cloudVariables');
  if (!names.length) {
    return (
      <Card title={title} accent="#FF8C1A">
        <p>{translate('options.noCloudVariables')}</p>
      </Card>
    );
  }
  return (
    <Card title={title} accent="#FF8C1A" reset={() => settings.reset(['cloudVariables'])}>
      <CloudOptions names={names} />
    </Card>
  );
}

function CloudOptions({names}: {names: readonly string[]}) {
  const translate = useTranslation();
  const [{mode, custom, unsafeCloudBehaviors}] = useOption('cloudVariables');
  // Writes the whole map of modes, so the caller copies it and replaces one entry: with `a` on
  // `ws` and `b` on `local`, setting `b` to `ws` keeps `a` as it was.
  const [, setCustom] = useOption('cloudVariables.custom');
  // The host is also asked for under `custom`, where some of the variables may use `ws`.
  return (
    <>
      <SelectOption path="cloudVariables.mode" label="options.mode" choices={modesOfAll} />
      {mode === 'custom' &&
        names.map(name => (
          <Row key={name}>
            <Select
              short
              choices={modes}
              value={custom[name]}
              onChange={mode => setCustom({...custom, [name]: mode})}
              label={name}
            />
            <span>{name}</span>
          </Row>
        ))}
      {(mode === 'ws' || mode === 'custom') && (
        <TextOption path="cloudVariables.cloudHost" label="options.cloudVariablesHost" pattern="wss?:.*" />
      )}
      <Hint>{translate('options.cloudVariables-ws-help')}</Hint>
      <Hint>{translate('options.cloudVariables-local-help')}</Hint>
      <Hint>{translate('options.cloudVariables-ignore-help')}</Hint>
      <Hint>{translate('options.cloudVariables-custom-help')}</Hint>
      <CheckboxOption
        path="cloudVariables.specialCloudBehaviors"
        label="options.specialCloudBehaviors"
        help="../packager/special-cloud-behaviors"
      />
      <CheckboxOption
        path="cloudVariables.unsafeCloudBehaviors"
        label="options.unsafeCloudBehaviors"
        help="../packager/special-cloud-behaviors#eval"
      />
      {unsafeCloudBehaviors && <Warning>{translate('options.unsafeCloudBehaviorsWarning')}</Warning>}
      <Hint>{translate('options.implicitCloudHint', {cloud: '☁'})}</Hint>
    </>
  );
}
