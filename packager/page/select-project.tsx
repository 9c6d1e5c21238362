/*
 * Lets the user name a project by id, file or address and turns it into a loaded project record.
 * The type, id and address are kept in settings and the file in `givenFile`, and the card redraws
 * when one of them changes. A load drops the present project, aborts the running task and starts a
 * new one, which reports progress and errors; the result goes to `onChange`. Files that are
 * picked, dropped or imported at the page's start pass through `takeFile` and load at once, while
 * ids and addresses wait for the button or Enter.
 */
import {FileCode, FileUp} from 'lucide-react';
import {useCallback, useEffect, useRef, useState, type ReactNode} from 'react';
import {addresses} from '../../ui/desktop/brand';
import {chooseFile} from '../../ui/desktop/choose-file';
import {useLatest} from '../../ui/hooks/use-latest';
import {textSetting, useSetting} from '../../ui/preferences/setting';
import {useTranslation, type MessageId} from '../locales/translate';
import type {ProjectRecord} from '../panel/project-settings';
import {RadioRow} from '../panel/rows';
import {ACCENT_COLOR} from '../options';
import {UserError} from '../errors';
import {Button} from './button';
import {Card} from './card';
import {DropArea} from './drop-area';
import {FileBox} from './file-box';
import {ImportOverlay} from './import-overlay';
import {canLoadById, givenFile, loadProject, renewGivenFile, type Source, type SourceType} from './load-project';
import {importProject, type GivenFile} from './project-import';
import styles from './select-project.module.css';
import {abortCurrentTask, errorStore, progressStore, Task} from './task';
import {UnsharedProjectsLink} from './unshared-projects-link';

/**
 * The rows appear in this order, and the first entry is the fallback of `useSource`.
 */
const sourceTypes: ReadonlyArray<readonly [type: SourceType, label: MessageId]> = [
  ...(canLoadById ? [['id', 'select.id'] as const] : []),
  ['file', 'select.file'],
  ['url', 'select.url']
];
const storedType = textSetting('SelectProject.type');
const storedId = textSetting('SelectProject.id');
const storedUrl = textSetting('SelectProject.url');

const SAMPLE_ID = '60917032';
/**
 * Tests the end of a dropped file's name in any case: `game.SB3` passes, `game.sb3.zip` does not.
 */
const PROJECT_FILE = /\.sb[23]?$/i;
const PROJECT_FILES = '.sb,.sb2,.sb3';
/** Stands before the id in its field. */
const PROJECT_PAGE = addresses.scratchWebsite && `${addresses.scratchWebsite}/projects/`;
/**
 * Keeps the first run of digits: `123/editor4` gives `123`, and text without digits gives an empty
 * string.
 */
const firstNumber = (text: string): string => /\d+/.exec(text)?.[0] ?? '';

// Who leads here from a project's page names it in the address.
const [, idInAddress] = /^#(\d+)$/.exec(location.hash) ?? [];
// Runs as the module loads, before a component reads the settings, so the first render already has
// the id. `#123` matches, `#123/` does not and leaves the settings alone.
if (idInAddress) {
  storedType.set('id');
  storedId.set(idInAddress);
}

/**
 * A stored type that is not in `sourceTypes`, such as `id` where projects cannot be loaded by id,
 * gives way to the first entry.
 */
function useSource(): Omit<Source, keyof GivenFile> {
  const type = useSetting(storedType);
  const id = useSetting(storedId);
  const url = useSetting(storedUrl);
  return {
    type: (sourceTypes.find(([known]) => known === type) ?? sourceTypes[0])[0],
    id: firstNumber(id ?? SAMPLE_ID),
    url: url ?? ''
  };
}

interface SelectProjectProps {
  project: ProjectRecord | null;
  onChange: (project: ProjectRecord | null) => void;
}

/** The card in which the user says which project to package. */
export function SelectProject({project, onChange}: SelectProjectProps) {
  const translate = useTranslation();
  const source = useSource();
  const {file} = useSetting(givenFile);
  const isWorking = useSetting(progressStore).visible;

  // Ends a load under way as well, so that its late result cannot turn up for a choice that has
  // been changed.
  const reset = (): void => {
    onChange(null);
    abortCurrentTask();
  };
  // The type is a parameter because `source` still holds the values of the last render when
  // `takeFile` sets the type and loads straight after.
  const load = async (type: SourceType, isAgain = false): Promise<void> => {
    reset();
    const task = new Task();
    try {
      // A failed renewal does not stop the load: the file at hand is taken and the record marked
      // as outdated. A file that has just been given is not renewed.
      const isOutdated = isAgain && type === 'file' && !(await renewGivenFile(task));
      // Read from the store, not from the render's `file`, which is older than what `takeFile` has
      // just set.
      const given = givenFile.get();
      // The error is exchanged before `task.do` gets it, since that is what passes it to the
      // page's dialog.
      const loading = loadProject(task, {...source, type, ...given}).catch(error => {
        throw hasChanged(error) ? changedFile(given.file!) : error;
      });
      // After an abort `task.do` rejects, so an overtaken load never gets as far as `onChange`.
      onChange({...(await task.do(loading)), isOutdated});
      task.done();
    } catch {
      // The task has told the user, unless it was aborted.
    }
  };
  // The file has to be in the store before `load` reads it there. Without `refused`, null replaces
  // the list that came with an earlier file.
  const takeFile = (taken: File | null, refused: GivenFile['refused'] = null): void => {
    givenFile.set({file: taken, refused});
    storedType.set('file');
    if (taken) void load('file');
    else reset();
  };
  const changedFile = ({name}: File): UserError => {
    const run = async (): Promise<void> => {
      const chosen = await chooseFile(PROJECT_FILES);
      if (chosen) takeFile(chosen);
    };
    return new UserError(translate('select.fileChanged', {file: name}), {text: translate('select.selectFile'), run});
  };
  const [isImporting, cancelImport] = useImport(takeFile);

  const loadChosen = (): void => void load(source.type, true);
  const fields: Record<SourceType, ReactNode> = {
    id: (
      <AddressField
        label={translate('select.id')}
        value={PROJECT_PAGE + source.id}
        selectsAll
        onChange={text => {
          // The address may hold numbers of its own.
          storedId.set(firstNumber(text.replace(PROJECT_PAGE, '')));
          reset();
        }}
        onEnter={loadChosen}
      />
    ),
    file: <FileBox file={file} onChange={takeFile} accept={PROJECT_FILES} icon={file ? FileCode : FileUp} />,
    url: (
      <AddressField
        label={translate('select.url')}
        value={source.url}
        placeholder="https://..."
        onChange={text => storedUrl.set(text)}
        onEnter={loadChosen}
      />
    )
  };
  // Of several files dropped together only the first is looked at.
  return (
    <>
      <DropArea onDrop={([dropped]) => PROJECT_FILE.test(dropped.name) && takeFile(dropped)}>
        <Card title={translate('select.select')} accent={ACCENT_COLOR}>
          <p>{translate(canLoadById ? 'select.selectHelp' : 'select.selectHelpWithoutLink')}</p>
          <div className={styles.sources}>
            {sourceTypes.map(([type, label]) => (
              <div key={type}>
                <RadioRow
                  group="source"
                  name={translate(label)}
                  checked={type === source.type}
                  onChange={() => {
                    storedType.set(type);
                    reset();
                  }}
                />
                {type === source.type && <div className={styles.field}>{fields[type]}</div>}
              </div>
            ))}
          </div>
          {source.type === 'id' && <UnsharedProjects />}
          <Button text={translate('select.loadProject')} onClick={loadChosen} />
        </Card>
      </DropArea>
      {!project && !isWorking && <Card caption>{translate('select.loadToContinue')}</Card>}
      <ImportOverlay isOpen={isImporting} onCancel={cancelImport} />
    </>
  );
}

/** The browser gives a file as it was chosen, and no longer once it was saved again or moved. */
function hasChanged(error: unknown): boolean {
  // `Object` lets the destructuring survive a thrown null or undefined. Only the `cause` is
  // examined, so a bare DOMException does not count.
  const {cause} = Object(error) as Partial<Error>;
  return cause instanceof DOMException && ['NotReadableError', 'NotFoundError'].includes(cause.name);
}

/** Takes the project that comes with the page's start. What arrives after the user has called it off is dropped. */
function useImport(
  take: (file: File, refused?: GivenFile['refused']) => void
): [isImporting: boolean, cancel: () => void] {
  // A ref beside the state, because the callbacks handed to `importProject` live on from one
  // render and would keep seeing its `isImporting`.
  const isWanted = useRef(false);
  const [isImporting, setIsImporting] = useState(false);
  const latest = useLatest(take);
  const change = useCallback((isOn: boolean): void => {
    isWanted.current = isOn;
    setIsImporting(isOn);
  }, []);
  useEffect(() => {
    // Calling off only clears the flag; the project or an error may still arrive and is dropped
    // here.
    const end = (then: () => void): void => {
      if (!isWanted.current) return;
      change(false);
      then();
    };
    // The returned function stops the import when the component goes. A null file closes the
    // overlay and loads nothing.
    return importProject({
      onStart: () => change(true),
      onEnd: (file, refused) => end(() => file && latest.current(file, refused)),
      onError: error => end(() => errorStore.set(error))
    });
  }, [change, latest]);
  return [isImporting, () => change(false)];
}

interface AddressFieldProps {
  label: string;
  value: string;
  placeholder?: string;
  selectsAll?: boolean;
  onChange: (text: string) => void;
  onEnter: () => void;
}

const AddressField = ({label, selectsAll = false, onChange, onEnter, ...field}: AddressFieldProps) => (
  <input
    className="field"
    aria-label={label}
    spellCheck={false}
    {...field}
    onChange={event => onChange(event.target.value)}
    onFocus={event => selectsAll && event.target.select()}
    onKeyDown={event => {
      // While an input method is composing, Enter confirms the characters and must not start a
      // load.
      if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
      // The key would also press the button of the message that says what is wrong, and close it.
      event.preventDefault();
      onEnter();
    }}
  />
);

function UnsharedProjects() {
  const translate = useTranslation();
  return (
    <div className="hint">
      <p>{translate('select.unsharedProjects')}</p>
      <p>{translate('select.unsharedProjectsWorkaround')}</p>
      <UnsharedProjectsLink />
    </div>
  );
}
