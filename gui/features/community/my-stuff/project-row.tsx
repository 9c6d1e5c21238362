/*
 * Draws one of the user's own projects with its visibility, figures, a button to share or unshare
 * it and a menu for the rest. Nothing is changed here: each action goes to the callbacks passed
 * in, and the result comes back as new props. Links to the project's pages open through the
 * community helpers.
 */
import {
  ChartLine,
  Ellipsis,
  ExternalLink,
  Eye,
  Gem,
  HardDrive,
  Heart,
  HeartCrack,
  SquarePen,
  Star,
  Trash2
} from 'lucide-react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {ContextMenuItem, useContextMenu} from '../../../../ui/menus/context-menu';
import {classes} from '../../../../ui/styles/classes';
import {CommunityLink} from '../community-link';
import {formatBytes, formatCount, roundCredits} from '../figures';
import {buildEditorUrl, communityProjectPath, openCommunityPage} from '../links';
import styles from './my-stuff.module.css';
import {ProjectThumbnail} from './project-card';
import type {ListedProject} from './records';

/**
 * The first two keys are values of a project's visibility, by which ProjectRow looks them up;
 * `draft` covers everything else.
 */
const tags = defineMessages({
  public: {id: 'vn.community.myStuff.shared', defaultMessage: 'Shared'},
  unlisted: {id: 'vn.community.myStuff.unlisted', defaultMessage: 'Unlisted'},
  draft: {id: 'vn.community.myStuff.draft', defaultMessage: 'Draft'}
});

/**
 * None of these returns a result, so a row can't tell when an action is done or whether it failed.
 */
export interface ProjectActions {
  share(project: ListedProject): void;
  unshare(project: ListedProject): void;
  /**
   * Switches: called for the project that is featured already, it takes the feature away.
   */
  feature(project: ListedProject): void;
  /**
   * The row calls this at once; asking for confirmation is up to whoever implements it.
   */
  remove(project: ListedProject): void;
}

interface ProjectRowProps {
  project: ListedProject;
  isFeatured: boolean;
  actions: ProjectActions;
}

export function ProjectRow({project, isFeatured, actions}: ProjectRowProps) {
  // Price and revenue default to 0, which hides their figures.
  const {id, title, shared, loveCount, brokenHeartCount, views, price = 0, revenue = 0, sizeBytes} = project;
  // Records without a visibility are judged by `shared`: true gives "public", anything else
  // "private".
  const visibility = project.visibility || (shared ? 'public' : 'private');
  // "private" and values not known here are shown as drafts. The comparison also narrows the type,
  // so that `tags` can be indexed.
  const tag = visibility === 'public' || visibility === 'unlisted' ? tags[visibility] : tags.draft;
  // The picture is kept from the keyboard and from screen readers because the title links to the
  // same page. The button and the tag's colour follow `shared`, not the visibility. The size uses
  // a conditional with null, since with && a size of 0 would print a bare "0".
  return (
    <>
      <CommunityLink to={communityProjectPath(id)} className={styles.picture} tabIndex={-1} aria-hidden>
        <ProjectThumbnail project={project} />
      </CommunityLink>
      <div className={styles.facts}>
        <div className={styles.name}>
          <CommunityLink to={communityProjectPath(id)} title={title}>
            {title}
          </CommunityLink>
          <span className={classes(styles.tag, shared && styles['is-shared'])}>
            <FormattedMessage {...tag} />
          </span>
        </div>
        <div className={styles.figures}>
          <Figure icon={Heart} value={formatCount(loveCount)} />
          <Figure icon={HeartCrack} value={formatCount(brokenHeartCount)} />
          <Figure icon={Eye} value={formatCount(views)} />
          {price > 0 && <Figure icon={Gem} value={String(price)} />}
          {revenue > 0 && (
            <FormattedMessage
              id="vn.community.myStuff.earned"
              defaultMessage="{count} earned"
              values={{count: roundCredits(revenue)}}
            />
          )}
          {sizeBytes ? <Figure icon={HardDrive} value={formatBytes(sizeBytes)} /> : null}
        </div>
      </div>
      <button
        type="button"
        className="button"
        onClick={() => (shared ? actions.unshare(project) : actions.share(project))}
      >
        {shared ? (
          <FormattedMessage id="vn.community.myStuff.unshare" defaultMessage="Unshare" />
        ) : (
          <FormattedMessage id="vn.community.myStuff.share" defaultMessage="Share" />
        )}
      </button>
      <RowMenu project={project} isFeatured={isFeatured} actions={actions} />
    </>
  );
}

/**
 * The icon is renamed with a capital letter because JSX takes lowercase names for HTML elements.
 */
const Figure = ({icon: Icon, value}: {icon: typeof Heart; value: string}) => (
  <span>
    <Icon size={14} />
    {value}
  </span>
);

/**
 * Holds the less frequent actions. Featuring is offered only for shared projects, with a filled
 * star when the project is the featured one.
 */
function RowMenu({project, isFeatured, actions}: ProjectRowProps) {
  const {id, title, shared} = project;
  const {formatMessage} = useIntl();
  // For id 42 the entries lead to "/editor#ov-42", "/mystuff/project/42" and "/project/42". The
  // first is resolved against this application's own origin and the others against the community
  // site.
  const {open, menu} = useContextMenu(() => (
    <>
      <ContextMenuItem icon={<SquarePen />} onClick={() => openCommunityPage(buildEditorUrl({platformProject: id}))}>
        <FormattedMessage id="vn.community.myStuff.openInEditor" defaultMessage="Open in editor" />
      </ContextMenuItem>
      <ContextMenuItem icon={<ChartLine />} onClick={() => openCommunityPage(`/mystuff${communityProjectPath(id)}`)}>
        <FormattedMessage id="vn.community.myStuff.manageAnalytics" defaultMessage="Manage & analytics" />
      </ContextMenuItem>
      <ContextMenuItem icon={<ExternalLink />} onClick={() => openCommunityPage(communityProjectPath(id))}>
        <FormattedMessage id="vn.community.myStuff.projectPage" defaultMessage="Project page" />
      </ContextMenuItem>
      {shared && (
        <ContextMenuItem
          icon={<Star fill={isFeatured ? 'currentColor' : 'none'} />}
          onClick={() => actions.feature(project)}
        >
          {isFeatured ? (
            <FormattedMessage id="vn.community.myStuff.removeFeature" defaultMessage="Remove profile feature" />
          ) : (
            <FormattedMessage id="vn.community.myStuff.featureOnProfile" defaultMessage="Feature on profile" />
          )}
        </ContextMenuItem>
      )}
      <ContextMenuItem dangerous icon={<Trash2 />} onClick={() => actions.remove(project)}>
        <FormattedMessage id="vn.community.myStuff.delete" defaultMessage="Delete" />
      </ContextMenuItem>
    </>
  ));
  // The same button opens and closes the menu: `menu` is null while closed, and then the button
  // itself is passed on as the anchor. The label names the project, because otherwise each row's
  // button would sound the same to a screen reader.
  return (
    <>
      <button
        type="button"
        className="icon-button"
        aria-haspopup="menu"
        aria-expanded={menu !== null}
        aria-label={formatMessage(
          {id: 'vn.community.myStuff.actionsFor', defaultMessage: 'Actions for {title}'},
          {title}
        )}
        // A press on it leaves closing to the click.
        data-vn-context-menu={menu ? true : undefined}
        onClick={({currentTarget}) => open(menu ? null : currentTarget)}
      >
        <Ellipsis size={18} />
      </button>
      {menu}
    </>
  );
}
