/*
 * Shows three pages of facts about the project. Two of them read the metadata record that goes
 * with the project and tolerate gaps in it, since Fact writes a text of its own for a missing
 * value. The contents page instead gets its counts ready-made from the size report.
 */
import {FormattedMessage as Text, useIntl, type IntlShape} from 'react-intl';
import {getCurrentProjectMeta} from '../../../serialization/sb3/meta-stamp';
import {addresses} from '../../../ui/desktop/brand';
import {useAppSelector} from '../../base/reducers/app-state';
import {Fact, Facts} from './facts';
import type {SizeReport} from './size-report';

/** The record as files have it, older ones too. */
interface Meta {
  author?: {username?: string; id?: string | number | null};
  platform?: {name?: string; version?: string};
  semver?: string;
  vm?: string;
  agent?: string;
  /**
   * Either this or createdAt may hold the time of creation; created wins if both are there.
   */
  created?: string;
  createdAt?: string;
  /**
   * Comes before savedAt in the same way.
   */
  edited?: string;
  savedAt?: string;
}
/**
 * Gives an empty record when there is none, so the pages can take fields from it without a check.
 * The cast verifies nothing, so the fields stay optional.
 */
const currentMeta = (): Meta => (getCurrentProjectMeta() ?? {}) as Meta;

/**
 * Used by two pages, which show the same semver under it.
 */
const format = <Text id="vn.projectMeta.format" defaultMessage="Format" />;

export function OverviewPage() {
  const intl = useIntl();
  const title = useAppSelector(state => state.scratchGui.projectTitle);
  const {author, created, createdAt, edited, savedAt, semver} = currentMeta();
  // A record with only a creation time counts as unsigned too. The hint also needs a login
  // address, and does not appear without one.
  const isUnsigned = !author && !edited && !savedAt;
  // An empty username stays an empty string and a missing one is undefined; Fact treats both as
  // not recorded, so no lone @ appears.
  return (
    <>
      <h2 className="section">
        <Text id="vn.projectMeta.projectOverview" defaultMessage="Project overview" />
      </h2>
      <Facts>
        <Fact
          label={<Text id="vn.projectMeta.titleLabel" defaultMessage="Title" />}
          value={title || <Text id="vn.projectMeta.untitled" defaultMessage="Untitled" />}
        />
        <Fact
          label={<Text id="vn.projectMeta.author" defaultMessage="Author" />}
          value={author?.username && `@${author.username}`}
        />
        <Fact
          label={<Text id="vn.projectMeta.created" defaultMessage="Created" />}
          value={dateText(created ?? createdAt, intl)}
        />
        <Fact
          label={<Text id="vn.projectMeta.lastEdited" defaultMessage="Last edited" />}
          value={dateText(edited ?? savedAt, intl)}
        />
        <Fact label={format} value={semver} />
      </Facts>
      {isUnsigned && addresses.accountsLogin && (
        <p className="hint">
          <Text
            id="vn.projectMeta.signInToAddAuthor"
            defaultMessage="Sign in to Ovelt Accounts and save this project to add authorship."
          />
        </p>
      )}
    </>
  );
}

/**
 * Text that is no date is returned as it is, so an odd value in the record is shown rather than
 * hidden, and formatDate is not given an invalid date. Empty and undefined values pass through to
 * Fact.
 */
function dateText(text: string | undefined, {formatDate}: IntlShape): string | undefined {
  if (!text || Number.isNaN(Date.parse(text))) return text;
  return formatDate(text, {dateStyle: 'medium', timeStyle: 'medium'});
}

/**
 * The counts are formatted as text, so 0 is shown as a number. Without extensions, join gives an
 * empty string and the page writes None, because an empty list is known and not a missing value.
 */
export function ContentsPage({contents}: Pick<SizeReport, 'contents'>) {
  const {sprites, costumes, sounds, blocks, extensions} = contents;
  const {formatNumber} = useIntl();
  return (
    <>
      <h2 className="section">
        <Text id="vn.projectMeta.contents" defaultMessage="Contents" />
      </h2>
      <Facts>
        <Fact label={<Text id="vn.projectMeta.sprites" defaultMessage="Sprites" />} value={formatNumber(sprites)} />
        <Fact label={<Text id="vn.projectMeta.costumes" defaultMessage="Costumes" />} value={formatNumber(costumes)} />
        <Fact label={<Text id="vn.projectMeta.sounds" defaultMessage="Sounds" />} value={formatNumber(sounds)} />
        <Fact label={<Text id="vn.projectMeta.blocks" defaultMessage="Blocks" />} value={formatNumber(blocks)} />
        <Fact
          label={<Text id="vn.projectMeta.extensions" defaultMessage="Extensions" />}
          value={extensions.join(', ') || <Text id="vn.projectMeta.none" defaultMessage="None" />}
        />
      </Facts>
    </>
  );
}

/**
 * An author id of 0 would be shown, as Fact takes only undefined, null and the empty string as
 * missing.
 */
export function TechnicalPage() {
  const {author, platform, semver, vm, agent} = currentMeta();
  return (
    <>
      <h2 className="section">
        <Text id="vn.projectMeta.technical" defaultMessage="Technical metadata" />
      </h2>
      <Facts>
        <Fact label={<Text id="vn.projectMeta.authorId" defaultMessage="Author ID" />} value={author?.id} />
        <Fact label={<Text id="vn.projectMeta.platform" defaultMessage="Platform" />} value={platform?.name} />
        <Fact label={<Text id="vn.projectMeta.version" defaultMessage="Version" />} value={platform?.version} />
        <Fact label={format} value={semver} />
        <Fact label={<Text id="vn.projectMeta.vm" defaultMessage="VM" />} value={vm} />
        <Fact label={<Text id="vn.projectMeta.userAgent" defaultMessage="User agent" />} value={agent} />
      </Facts>
    </>
  );
}
