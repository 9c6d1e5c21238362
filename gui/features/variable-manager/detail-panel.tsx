/*
 * Shows one variable or list in detail and lets the user rename it, change its value, switch its
 * monitor or delete it. Name and value are edited as drafts, which are committed by key or button.
 * Changes to the project run through attempt, which turns an expected failure into the one message
 * on the panel and tells the parent to look again. Deleting and clearing may ask the user first.
 * What is shown comes from record, so a change becomes visible when the parent passes a new one.
 */
import {Check, CircleAlert, Eye, EyeOff, Trash2} from 'lucide-react';
import {useState, type KeyboardEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {Cast} from '../../../common/cast';
import {Checkbox} from '../../../ui/controls/checkbox';
import {IconButton} from '../../../ui/controls/icon-button';
import {confirmDeletion, whileEdited, whileOpen} from '../../base/dialogs/simple-dialogs';
import type {VM} from '../../../vm/virtual-machine';
import {
  changeList,
  deleteProjectVariable,
  renameProjectVariable,
  setVariableMonitorVisible,
  setVariableRecordValue,
  VariableManagerError
} from './changes';
import {VariableListEditor} from './list-editor';
import type {VariableRecord} from './records';
import {listMaxLength, variableMaxLength} from './settings';
import {texts} from './texts';
import {useDraft} from './use-draft';
import styles from './variable-manager.module.css';

interface VariableDetailPanelProps {
  vm: VM;
  record: VariableRecord;
  /**
   * All the entries, against which a new name is checked for duplicates.
   */
  records: readonly VariableRecord[];
  /** Something was changed here. */
  onChanged: () => void;
}

/** The block editor asks itself before it deletes a variable that this many blocks in view use. */
const ASKED_BY_EDITOR = 2;

export function VariableDetailPanel({vm, record, records, onChanged}: VariableDetailPanelProps) {
  const {formatMessage} = useIntl();
  // Shared by all the actions of the panel: the next one that succeeds clears it, the next that
  // fails replaces it.
  const [error, setError] = useState('');
  // Answers whether the change was made, which the drafts get back as the result of storing. Only
  // errors meant for the user are turned into false.
  const attempt = (change: () => void): boolean => {
    try {
      change();
      setError('');
      return true;
    } catch (problem) {
      if (!(problem instanceof VariableManagerError)) throw problem;
      setError(problem.message);
      return false;
    } finally {
      // Also after a failure, since that may mean that the variable is gone and the records shown
      // are out of date.
      onChanged();
    }
  };
  const name = useDraft(
    record.name,
    text => attempt(() => renameProjectVariable(records, record, text)),
    () => setError('')
  );

  const remove = async (): Promise<void> => {
    // With two or more uses in view, the question here is skipped, because the block editor asks
    // and the user would have to answer twice. With none or one, this dialog is the only question.
    const isSure =
      record.ownUses >= ASKED_BY_EDITOR ||
      (await confirmDeletion(
        formatMessage({id: 'vn.variableManager.deleteConfirmTitle', defaultMessage: 'Delete variable?'}),
        formatMessage(
          {
            id: 'vn.variableManager.deleteConfirm',
            defaultMessage: 'Delete "{name}"? Blocks using it may also be removed.'
          },
          {name: record.name}
        ),
        whileEdited(vm)
      ));
    // The wait is over by now and things may have changed meanwhile; a missing workspace is
    // reported by way of attempt.
    if (isSure) attempt(() => deleteProjectVariable(record));
  };
  const clear = async (): Promise<void> => {
    // Asked each time, unlike deletion, as setting a value doesn't go through the block editor.
    const isSure = await confirmDeletion(
      formatMessage({id: 'vn.variableManager.clearConfirmTitle', defaultMessage: 'Clear list?'}),
      formatMessage(
        {
          id: 'vn.variableManager.clearConfirm',
          defaultMessage: 'Remove every item from "{name}"?'
        },
        {name: record.name}
      ),
      whileOpen(vm),
      formatMessage({id: 'vn.variableManager.clearConfirmYes', defaultMessage: 'Clear'})
    );
    // Stores a new empty list in place of the old one. If the variable has gone while the dialog
    // was open, this ends in the message that it no longer exists.
    if (isSure) attempt(() => setVariableRecordValue(vm, record, []));
  };
  // The button shows just an icon, so this title has to say what it does.
  const saveName = formatMessage({id: 'vn.variableManager.saveName', defaultMessage: 'Save name'});
  return (
    <section
      className={styles.detail}
      aria-label={formatMessage(
        {id: 'vn.variableManager.detailsAria', defaultMessage: '{name} details'},
        {name: record.name}
      )}
    >
      <div className={styles.fields}>
        <span>
          {record.scope === 'global' ? <FormattedMessage {...texts.global} /> : record.targetName}
          {' · '}
          <FormattedMessage
            id="vn.variableManager.uses"
            defaultMessage="{count, plural, one {# block use} other {# block uses}}"
            values={{count: record.uses}}
          />
        </span>
        <div className={styles.named}>
          <label htmlFor="vn-variable-name">
            <FormattedMessage {...texts.name} />
          </label>
          <span className={styles.withSave}>
            <input
              id="vn-variable-name"
              className="field"
              autoComplete="off"
              {...name.field}
              onKeyDown={event => endOnKeys(event, name, 'Enter')}
            />
            <IconButton icon={Check} title={saveName} onClick={name.commit} />
          </span>
        </div>
        {error && (
          <p className="field-message" role="alert">
            <CircleAlert size={16} />
            {error}
          </p>
        )}
        {Array.isArray(record.value) ? (
          <VariableListEditor
            items={record.value}
            onChange={change => attempt(() => changeList(vm, record, change, listMaxLength.get()))}
            onClear={clear}
          />
        ) : (
          <ValueField record={record} onStore={text => attempt(() => setVariableRecordValue(vm, record, text))} />
        )}
      </div>
      <footer>
        <label
          className={styles.check}
          title={
            record.hasMonitor
              ? undefined
              : formatMessage({
                  id: 'vn.variableManager.monitorUnavailable',
                  defaultMessage: 'Open the Variables category once before changing this monitor.'
                })
          }
        >
          <Checkbox
            checked={record.isMonitorShown}
            disabled={!record.hasMonitor}
            onChange={({target}) => attempt(() => setVariableMonitorVisible(vm, record, target.checked))}
          />
          {record.isMonitorShown ? <Eye size={16} /> : <EyeOff size={16} />}
          <FormattedMessage id="vn.variableManager.monitor" defaultMessage="Show monitor on stage" />
        </label>
        <button type="button" className={`button button-quiet ${styles.delete}`} onClick={remove}>
          <Trash2 size={16} />
          <FormattedMessage id="vn.variableManager.delete" defaultMessage="Delete" />
        </button>
      </footer>
    </section>
  );
}

type Draft = ReturnType<typeof useDraft>;

/**
 * Ends a draft from the keyboard: the given key commits it and Escape cancels it. Keys that do
 * neither go on untouched, so in the text area a plain Enter still starts a new line.
 */
function endOnKeys(event: KeyboardEvent, draft: Draft, key: 'Enter' | 'Ctrl+Enter'): void {
  // While an input method is composing, Enter and Escape belong to it; an Enter that confirms a
  // word must not save the field.
  if (event.nativeEvent.isComposing) return;
  // The meta key is Command on a Mac, where it does the same as Ctrl.
  const isHeld = event.ctrlKey || event.metaKey;
  // For the name field Enter commits with or without Ctrl; for the value it needs one of the two
  // held.
  if (event.key === 'Enter' && (key === 'Enter' || isHeld)) draft.commit();
  else if (event.key !== 'Escape' || !draft.cancel()) return;
  // Reached when the draft has used the key. It must not go on to the handlers further out, where
  // Escape could have a second meaning. When cancel answers false, the function has already
  // returned and Escape travels on.
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Edits a single value as text. What is stored is therefore a string, even if the value was a
 * number before.
 */
function ValueField({record, onStore}: {record: VariableRecord; onStore: (text: string) => boolean}) {
  const text = Cast.toString(record.value);
  // A longer value is shown cut to the limit and made read-only, so that the part in view can't be
  // edited as if it were the whole. With a limit of 10, a text of 12 characters shows its first 10
  // and is locked, while one of exactly 10 can be edited.
  const limit = variableMaxLength.get();
  const value = useDraft(text.slice(0, limit), onStore);
  return (
    <div className={styles.named}>
      <label htmlFor="vn-variable-value">
        <FormattedMessage id="vn.variableManager.value" defaultMessage="Value" />
      </label>
      <textarea
        id="vn-variable-value"
        className={`field ${styles.value}`}
        spellCheck={false}
        readOnly={text.length > limit}
        {...value.field}
        onKeyDown={event => endOnKeys(event, value, 'Ctrl+Enter')}
      />
      <span className={styles.saving}>
        <small className="hint">
          <FormattedMessage id="vn.variableManager.saveHint" defaultMessage="Press Ctrl+Enter to save." />
        </small>
        <button type="button" className="button" onClick={value.commit}>
          <FormattedMessage id="vn.variableManager.save" defaultMessage="Save" />
        </button>
      </span>
    </div>
  );
}
