/*
 * Shows a modal form that asks for a name and, where wanted, for the scope and cloud state of a
 * variable or list. The form starts from its props, keeps the answers in its own state and hands
 * them over together on submit; cancelling or closing passes nothing on. Scope and cloud are tied:
 * ticking the cloud box makes the scope global and locks the choice of a single sprite until the
 * box is unticked.
 */
import {TriangleAlert} from 'lucide-react';
import {useEffect, useId, useRef, useState} from 'react';
import {defineMessages, FormattedMessage} from 'react-intl';
import {addresses} from '../../../../ui/desktop/brand';
import {classes} from '../../../../ui/styles/classes';
import {SCRATCH_CLOUD_VARIABLE_LIMIT} from '../../../opening-and-saving/cloud-variables/limits';
import {isDesktopApp} from '../../../../ui/desktop/is-desktop-app';
import type {VM} from '../../../../vm/virtual-machine';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {Checkbox} from '../../../../ui/controls/checkbox';
import styles from './variable-prompt.module.css';

export interface VariableOptions {
  /**
   * Handed over even when no choice was shown: it is then 'global', unless owners says that the
   * variable is local.
   */
  scope: 'global' | 'local';
  isCloud: boolean;
}
export interface VariablePromptProps {
  title: string;
  label: string;
  defaultValue: string;
  /**
   * The stage gets a sentence in place of the two scope buttons, so the scope stays as it started.
   */
  isStage: boolean;
  /**
   * Chooses the wording of that sentence, and so matters only with isStage and
   * showVariableOptions.
   */
  showListMessage: boolean;
  /** For new variables and lists: who may use them. */
  showVariableOptions: boolean;
  /** Who may use one that is there already. */
  owners?: {isLocal: boolean; isCloud: boolean};
  /**
   * Has no effect without showVariableOptions, because the cloud box lies inside that section.
   */
  showCloudOption: boolean;
  /**
   * Asked about cloud variables at the first render only.
   */
  vm: VM;
  /**
   * Gets the name exactly as typed: empty text and outer spaces reach the callback too.
   */
  onOk: (name: string, options: VariableOptions) => void;
  onCancel: () => void;
}

/**
 * Kept as descriptors because the form picks one of them by key while it renders.
 */
const messages = defineMessages({
  variableForAll: {
    id: 'gui.gui.variablePromptAllSpritesMessage',
    defaultMessage: 'This variable will be available to all sprites.'
  },
  listForAll: {id: 'gui.gui.listPromptAllSpritesMessage', defaultMessage: 'This list will be available to all sprites.'}
});

/** Asks for the name of a variable, a list or a message. */
export function VariablePrompt(props: VariablePromptProps) {
  const {title, label, defaultValue, isStage, showListMessage, showVariableOptions, showCloudOption, vm, owners} =
    props;
  const {onOk, onCancel} = props;
  // The props only seed the state. An open form keeps what it has when defaultValue or owners
  // change, so another question needs a new instance, for example through a new React key.
  const [name, setName] = useState(defaultValue);
  // Without owners this is !undefined, so a new variable starts out for all sprites; {isLocal:
  // true} gives false.
  const [isGlobal, setGlobal] = useState(!owners?.isLocal);
  // Whenever this is true, cloud.canAdd is true as well: either the variable was a cloud variable
  // from the start, or the user ticked a box that was enabled.
  const [isCloud, setCloud] = useState(owners?.isCloud ?? false);
  // State without a setter keeps the answers of the first render, so the box and the warning do
  // not change under the user while the window is open. A variable that is in the cloud already
  // can be unticked and ticked again even when no further one may be added. The comparison is
  // strict because one more has to fit: a count one below the limit gives no warning, a count
  // equal to it does.
  const [cloud] = useState(() => ({
    canAdd: vm.runtime.canAddCloudVariable() || owners?.isCloud === true,
    isScratchSafe: vm.runtime.getNumberOfCloudVariables() < SCRATCH_CLOUD_VARIABLE_LIMIT
  }));
  const field = useRef<HTMLInputElement>(null);
  // Joins the two radio buttons into one group, under a name that no other open form shares.
  const id = useId();
  // Runs once after mounting. Taking the focus also fires onFocus, which selects the default text,
  // so that typing replaces it.
  useEffect(() => field.current?.focus(), []);

  return (
    <WindowedModal
      id="promptModal"
      contentLabel={title}
      width={400}
      minHeight={160}
      resizable={false}
      centered
      onRequestClose={onCancel}
    >
      <form
        className={styles.prompt}
        onSubmit={event => {
          // Pressing Enter in the field comes through here as well as the OK button. Without this
          // call the browser would submit the form itself and leave the page.
          event.preventDefault();
          onOk(name, {scope: isGlobal ? 'global' : 'local', isCloud});
        }}
      >
        <label className={styles.name}>
          {label}
          <input
            ref={field}
            className="field"
            name={label}
            autoComplete="off"
            value={name}
            onFocus={event => event.target.select()}
            onChange={event => setName(event.target.value)}
          />
        </label>
        {showVariableOptions && (
          <div className={styles.options}>
            {isStage ? (
              <p>
                <FormattedMessage {...messages[showListMessage ? 'listForAll' : 'variableForAll']} />
              </p>
            ) : (
              <>
                <label>
                  <input type="radio" name={id} checked={isGlobal} onChange={() => setGlobal(true)} />
                  <FormattedMessage id="gui.gui.variableScopeOptionAllSprites" defaultMessage="For all sprites" />
                </label>
                <label className={classes(isCloud && styles.disabled)}>
                  <input
                    type="radio"
                    name={id}
                    checked={!isGlobal}
                    disabled={isCloud}
                    onChange={() => setGlobal(false)}
                  />
                  <FormattedMessage id="gui.gui.variableScopeOptionSpriteOnly" defaultMessage="For this sprite only" />
                </label>
              </>
            )}
            {showCloudOption && (
              <label className={classes(!cloud.canAdd && styles.disabled)}>
                <Checkbox
                  checked={isCloud && cloud.canAdd}
                  disabled={!cloud.canAdd}
                  onChange={({target: {checked}}) => {
                    setCloud(checked);
                    // Needed because the local option is only disabled by the cloud box, not
                    // unchecked: from local, ticking would otherwise hand over a cloud variable
                    // with scope 'local'. Unticking leaves the scope global and lets the user
                    // choose again.
                    if (checked) setGlobal(true);
                  }}
                />
                <FormattedMessage id="gui.gui.cloudVariableOption" defaultMessage="Cloud variable (stored on server)" />
              </label>
            )}
          </div>
        )}
        {isCloud && !cloud.isScratchSafe && (
          <p className={styles.warning}>
            <TriangleAlert size={16} aria-hidden />
            <FormattedMessage
              id="zp.scratchUnsafeCloud"
              defaultMessage={
                "If you make this cloud variable, the project will exceed Scratch's limit of {number} " +
                'variables, and some variables will not function if you upload the project to Scratch.'
              }
              values={{number: SCRATCH_CLOUD_VARIABLE_LIMIT}}
            />
          </p>
        )}
        {isCloud && cloud.canAdd && (
          <p className={styles.note}>
            {isDesktopApp() ? (
              <FormattedMessage
                id="zp.desktopCloud"
                defaultMessage={
                  'In the desktop app, cloud variables sync between all desktop app windows on this ' +
                  'computer. Upload the project to Scratch or use a tool like the {packager} for them to sync ' +
                  'globally.'
                }
                values={{packager: <PackagerLink />}}
              />
            ) : (
              <FormattedMessage
                id="zp.cantUseCloud"
                defaultMessage={
                  "Although you can create cloud variables, they won't work unless this project is " +
                  'uploaded to Scratch or converted using a tool like the {packager}.'
                }
                values={{packager: <PackagerLink />}}
              />
            )}
          </p>
        )}
        <div className={styles.buttons}>
          <button type="button" className="button" onClick={onCancel}>
            <FormattedMessage id="gui.prompt.cancel" defaultMessage="Cancel" />
          </button>
          <button type="submit" className="button button-primary">
            <FormattedMessage id="gui.prompt.ok" defaultMessage="OK" />
          </button>
        </div>
      </form>
    </WindowedModal>
  );
}

/**
 * Falls back to the bare name when no address is set, so the sentence around it still reads whole.
 */
function PackagerLink() {
  const name = 'Ovelt Packager';
  return addresses.packager ? (
    <a href={addresses.packager} target="_blank" rel="noopener noreferrer">
      {name}
    </a>
  ) : (
    name
  );
}
