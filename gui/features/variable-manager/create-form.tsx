/*
 * Shows the form for a new variable or list and collects the user's choices in one object. Every
 * field merges its change into that object, and submitting hands it to onCreate. The choices
 * depend on each other: cloud is for global variables, so picking a list or a single sprite also
 * takes the cloud mark away. When onCreate throws an error meant for the user, the form stays and
 * shows its message.
 */
import {CircleAlert, Cloud, Plus} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {Checkbox} from '../../../ui/controls/checkbox';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {VariableManagerError, type NewVariable} from './changes';
import {texts} from './texts';
import styles from './variable-manager.module.css';

interface VariableCreateFormProps {
  /**
   * Necessary but not sufficient: type and scope must fit as well, see canBeCloud.
   */
  canCreateCloud: boolean;
  /** A sprite is edited, which can have variables of its own. */
  hasLocalTarget: boolean;
  /**
   * Has to throw a VariableManagerError before it returns if the wish can't be met; a rejected
   * promise would not be caught by the form.
   */
  onCreate: (wanted: NewVariable) => void;
  onCancel: () => void;
}

export function VariableCreateForm({canCreateCloud, hasLocalTarget, onCreate, onCancel}: VariableCreateFormProps) {
  const {formatMessage} = useIntl();
  // The initial scope is taken from hasLocalTarget on the first render. When a sprite is edited
  // the form thus begins as local, and the cloud box is disabled until the scope is changed to
  // global.
  const [wanted, setWanted] = useState<NewVariable>(() => ({
    name: '',
    type: 'variable',
    scope: hasLocalTarget ? 'local' : 'global',
    isCloud: false
  }));
  // Empty means no error. The text also decides whether the name field is marked as invalid for
  // screen readers.
  const [error, setError] = useState('');
  // Merges into the latest state and not into the one of this render, so changes in quick
  // succession don't overwrite each other. As choosing a list sets isCloud to false here, going
  // from a ticked cloud variable to List and back to Variable leaves the box clear.
  const change = (changes: Partial<NewVariable>): void => setWanted(before => ({...before, ...changes}));
  // Governs both whether the box can be used and whether it is drawn as ticked.
  const canBeCloud = canCreateCloud && wanted.scope === 'global' && wanted.type === 'variable';
  // These two texts are used twice, as the visible caption and as the accessible name of the menu,
  // since the captions stand in a div and not in a label.
  const type = formatMessage({id: 'vn.variableManager.type', defaultMessage: 'Type'});
  const scope = formatMessage({id: 'vn.variableManager.scope', defaultMessage: 'Available to'});
  return (
    <form
      className={styles.create}
      onSubmit={event => {
        // Keeps the browser from sending the form and loading the page anew.
        event.preventDefault();
        try {
          // The name goes out as typed, neither trimmed nor checked; normalizing and the search
          // for duplicates are done by the code in changes.
          onCreate(wanted);
        } catch (problem) {
          // Anything else is a fault in the program and must not be shown as if the user had typed
          // something wrong.
          if (!(problem instanceof VariableManagerError)) throw problem;
          setError(problem.message);
        }
      }}
    >
      <div>
        <h2>
          <FormattedMessage id="vn.variableManager.newTitle" defaultMessage="Create project data" />
        </h2>
        <p className="hint">
          <FormattedMessage
            id="vn.variableManager.newSubtitle"
            defaultMessage="Variables store one value. Lists keep an ordered collection."
          />
        </p>
      </div>
      <label className={styles.named}>
        <FormattedMessage {...texts.name} />
        <input
          className="field"
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          autoComplete="off"
          value={wanted.name}
          aria-invalid={error ? true : undefined}
          onChange={({target}) => change({name: target.value})}
        />
      </label>
      <div className={styles.named}>
        {type}
        <SelectMenu
          ariaLabel={type}
          width="100%"
          value={wanted.type}
          options={[
            {
              value: 'variable',
              label: formatMessage({id: 'vn.variableManager.variableType', defaultMessage: 'Variable'})
            },
            {value: 'list', label: formatMessage({id: 'vn.variableManager.listType', defaultMessage: 'List'})}
          ]}
          onChange={value => change(value === 'list' ? {type: 'list', isCloud: false} : {type: 'variable'})}
        />
      </div>
      <div className={styles.named}>
        {scope}
        <SelectMenu
          ariaLabel={scope}
          width="100%"
          value={wanted.scope}
          options={[
            ...(hasLocalTarget ? [{value: 'local', label: formatMessage(texts.local)}] : []),
            {value: 'global', label: formatMessage(texts.global)}
          ]}
          onChange={value => change(value === 'local' ? {scope: 'local', isCloud: false} : {scope: 'global'})}
        />
      </div>
      <label className={styles.check}>
        <Checkbox
          checked={wanted.isCloud && canBeCloud}
          disabled={!canBeCloud}
          onChange={({target}) => change({isCloud: target.checked})}
        />
        <Cloud size={16} />
        <FormattedMessage id="vn.variableManager.cloudOption" defaultMessage="Cloud variable" />
      </label>
      {error && (
        <p className="field-message" role="alert">
          <CircleAlert size={16} />
          {error}
        </p>
      )}
      <footer>
        <button type="button" className="button" onClick={onCancel}>
          <FormattedMessage id="vn.variableManager.cancel" defaultMessage="Cancel" />
        </button>
        <button type="submit" className="button button-primary">
          <Plus size={16} />
          <FormattedMessage id="vn.variableManager.create" defaultMessage="Create" />
        </button>
      </footer>
    </form>
  );
}
