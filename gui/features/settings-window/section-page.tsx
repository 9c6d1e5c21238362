import type {ComponentType} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {SwitchRow} from '../../../ui/controls/setting-row';
import {APP_NAME} from '../../../ui/desktop/brand';
import {useSetting} from '../../../ui/preferences/setting';
import type {VM} from '../../../vm/virtual-machine';
import {useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {DocsLink} from './docs-link';
import styles from './settings.module.css';

/** What belongs to the open project, or to its run. The virtual machine reports each change to the store. */
interface ProjectSwitch {
  isOn(state: AppState['scratchGui']): boolean;
  set(vm: VM, isOn: boolean): void;
}

/** What the user has chosen; a `Setting` is one. */
interface Choice {
  get(): boolean;
  set(isOn: boolean): unknown;
  subscribe(listener: () => void): () => void;
}

/** A row that is on or off. `docs` names a page of the documentation. */
export type SwitchEntry = {label: MessageDescriptor; help?: MessageDescriptor; docs?: string} & (
  | {setting: Choice}
  | {project: ProjectSwitch}
);

/** A feature's row is one entry in the table of its page; what is no switch is a component. */
export type Entry = SwitchEntry | ComponentType;

export interface Section {
  title: MessageDescriptor;
  entries: readonly Entry[];
}

export const SectionPage = ({sections}: {sections: readonly Section[]}) =>
  sections.map(({title, entries}) => (
    <section key={title.id}>
      <SectionHeader title={title} />
      <Entries entries={entries} />
    </section>
  ));

export const SectionHeader = ({title}: {title: MessageDescriptor}) => (
  <h2 className="section">{useIntl().formatMessage(title)}</h2>
);

/** One heading over boxes without titles. */
export const BoxedPage = ({title, boxes}: {title: MessageDescriptor; boxes: ReadonlyArray<readonly Entry[]>}) => (
  <>
    <SectionHeader title={title} />
    {boxes.map((entries, i) => (
      <div key={i} className={styles.box}>
        <Entries entries={entries} />
      </div>
    ))}
  </>
);

const Entries = ({entries}: {entries: readonly Entry[]}) =>
  entries.map((entry, i) => {
    if (typeof entry === 'function') {
      const Row = entry;
      return <Row key={i} />;
    }
    return 'setting' in entry ? (
      <SettingSwitch key={entry.label.id} {...entry} />
    ) : (
      <ProjectSwitchRow key={entry.label.id} {...entry} />
    );
  });

type Of<T> = Extract<SwitchEntry, T>;

const SettingSwitch = ({setting, ...texts}: Of<{setting: Choice}>) => (
  <TextSwitchRow {...texts} checked={useSetting(setting)} onChange={setting.set} />
);

function ProjectSwitchRow({project, ...texts}: Of<{project: ProjectSwitch}>) {
  const vm = useVm();
  const isOn = useAppSelector(state => project.isOn(state.scratchGui));
  return <TextSwitchRow {...texts} checked={isOn} onChange={checked => project.set(vm, checked)} />;
}

interface TextSwitchRowProps extends Pick<SwitchEntry, 'label' | 'help' | 'docs'> {
  checked: boolean;
  onChange: (checked: boolean) => unknown;
}

export function TextSwitchRow({label, help, docs, ...row}: TextSwitchRowProps) {
  const {formatMessage} = useIntl();
  return (
    <SwitchRow
      {...row}
      label={formatMessage(label)}
      help={
        help && (
          <>
            {formatMessage(help, {APP_NAME})} {docs && <DocsLink slug={docs} />}
          </>
        )
      }
    />
  );
}
