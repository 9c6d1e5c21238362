/*
 * Draws the settings for version control as three labelled text rows: author name, author email
 * and default branch. The page keeps no state of its own: values come from preferences through
 * useSetting, and each row hands its text to the setter passed as onSubmit. Titles and help texts
 * travel as message descriptors and are formatted only inside the row.
 */
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {SettingRow} from '../../../ui/controls/setting-row';
import {useSetting} from '../../../ui/preferences/setting';
import {author} from './history/author';
import {defaultBranch, setGitAuthorEmail, setGitAuthorName, setGitDefaultBranch} from './preferences';

const texts = {
  name: {id: 'vn.settings.vc.authorName', defaultMessage: 'Author name'},
  nameHelp: {
    id: 'vn.settings.vc.authorNameHelp',
    defaultMessage: 'Used as the commit author and as your username when pushing to private repositories.'
  },
  namePlaceholder: {id: 'vn.settings.vc.authorNamePlaceholder', defaultMessage: 'User'},
  email: {id: 'vn.settings.vc.authorEmail', defaultMessage: 'Author email'},
  emailHelp: {
    id: 'vn.settings.vc.authorEmailHelp',
    defaultMessage: 'Recorded as the email address on each commit you make.'
  },
  branch: {id: 'vn.settings.vc.defaultBranch', defaultMessage: 'Default branch name'},
  branchHelp: {
    id: 'vn.settings.vc.defaultBranchHelp',
    defaultMessage: 'Branch created when a new repository is initialized.'
  }
} satisfies Record<string, MessageDescriptor>;

/**
 * Made once, outside the components: wrapping during a render would yield a new component type
 * each time, and React would remount the input and lose the focus.
 */
const BufferedInput = BufferedInputHOC(props => <input {...props} />);

interface TextRowProps {
  label: MessageDescriptor;
  help: MessageDescriptor;
  /**
   * Already a finished string, unlike label and help, as two of the rows pass plain text that is
   * not translated.
   */
  placeholder: string;
  value: string;
  onSubmit: (text: string) => void;
}

/**
 * The rest, placeholder, value and onSubmit, goes to the input unchanged. It is spread first, so
 * the fixed type and class win over it.
 */
function TextRow({label, help, ...input}: TextRowProps) {
  const {formatMessage} = useIntl();
  return (
    <SettingRow label={formatMessage(label)} help={formatMessage(help)}>
      <BufferedInput {...input} type="text" className="field" aria-label={formatMessage(label)} />
    </SettingRow>
  );
}

/** The page of settings for version control. */
export default function VersionControlPage() {
  const {formatMessage} = useIntl();
  const {name, email} = useSetting(author);
  // The last row calls useSetting within the markup, so that row must not become conditional:
  // hooks have to run in the same order on each render. Its 'main' stands in only for null or
  // undefined, not for an empty name.
  return (
    <>
      <h2 className="section">
        <FormattedMessage id="vn.settings.versionControl" defaultMessage="Version Control" />
      </h2>
      <TextRow
        label={texts.name}
        help={texts.nameHelp}
        placeholder={formatMessage(texts.namePlaceholder)}
        value={name}
        onSubmit={setGitAuthorName}
      />
      <TextRow
        label={texts.email}
        help={texts.emailHelp}
        placeholder="you@example.com"
        value={email}
        onSubmit={setGitAuthorEmail}
      />
      <TextRow
        label={texts.branch}
        help={texts.branchHelp}
        placeholder="main"
        value={useSetting(defaultBranch) ?? 'main'}
        onSubmit={setGitDefaultBranch}
      />
    </>
  );
}
