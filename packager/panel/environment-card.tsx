/*
 * Lets the user choose the target to package for, from groups of radio rows. The main groups stand
 * directly on the card and the others in a fold, which is open when the present target is not a
 * main one, so the choice stays in sight. Each group reads and writes the `target` option itself.
 */
import {useTranslation} from '../locales/translate';
import type {PackagerTarget} from '../options';
import {Card} from '../page/card';
import {environmentName, mainEnvironments, otherEnvironments} from './environments';
import {useOption, useSettings} from './fields';
import {Fold, Group, Hint, RadioRow} from './rows';

export function EnvironmentCard() {
  const translate = useTranslation();
  const settings = useSettings();
  const [target] = useOption('target');
  // A group's first target is its key, so two groups in the same list must not begin with the same
  // one.
  return (
    <Card title={translate('options.environment')} accent="#0FBD8C" reset={() => settings.reset(['target'])}>
      {mainEnvironments.map(targets => (
        <EnvironmentGroup key={targets[0]} targets={targets} />
      ))}
      <Fold summary={translate('options.otherEnvironments')} isOpen={!mainEnvironments.flat().includes(target)}>
        <Hint>{translate('options.otherEnvironmentsHelp')}</Hint>
        {otherEnvironments.map(targets => (
          <EnvironmentGroup key={targets[0]} targets={targets} />
        ))}
      </Fold>
    </Card>
  );
}

/**
 * The rows have one `group` name across these components, as together they make up a single
 * choice.
 */
function EnvironmentGroup({targets}: {targets: readonly PackagerTarget[]}) {
  const translate = useTranslation();
  const [chosen, choose] = useOption('target');
  return (
    <Group>
      {targets.map(target => (
        <RadioRow
          key={target}
          group="environment"
          name={environmentName(target, translate)}
          checked={chosen === target}
          onChange={() => choose(target)}
        />
      ))}
    </Group>
  );
}
