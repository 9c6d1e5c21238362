/*
 * Draws a project as a card that links to its community page, with picture, price, owner and
 * figures. Details that are missing are left out, except for the counts, which fall back to 0. The
 * thumbnail is a component of its own because the rows of the user's own projects show it too.
 */
import {Eye, Gem, Heart} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {CommunityLink} from '../community-link';
import {formatCount} from '../figures';
import {communityProjectPath} from '../links';
import styles from './my-stuff.module.css';
import type {ListedProject} from './records';

/** The project's picture, or how its title begins. */
export function ProjectThumbnail({project: {thumbUrl, title}}: {project: ListedProject}) {
  // Once loading has failed, the fallback stays until the component is mounted again.
  const [hasFailed, setHasFailed] = useState(false);
  // "Platformer" gives "Platf...", and a missing or empty title gives "?...".
  if (!thumbUrl || hasFailed) return <span className={styles.fallback}>{title?.slice(0, 5) || '?'}...</span>;
  return <img src={thumbUrl} alt="" loading="lazy" draggable={false} onError={() => setHasFailed(true)} />;
}

/** Somebody's project, as a link to its page. */
export function ProjectCard({project}: {project: ListedProject}) {
  // Without a price the project counts as free and gets no badge. For one already bought, the
  // badge says so instead of giving the price.
  const {id, title, owner, description, price = 0, bought, loveCount, views} = project;
  return (
    <CommunityLink to={communityProjectPath(id)} className={`card ${styles.card}`}>
      <span className={styles.cover}>
        <ProjectThumbnail project={project} />
        {price > 0 && (
          <span className={styles.price}>
            <Gem size={14} />
            {bought ? <FormattedMessage id="vn.community.projectCard.owned" defaultMessage="Owned" /> : price}
          </span>
        )}
      </span>
      <b title={title}>{title}</b>
      {owner && (
        <small>
          <FormattedMessage id="vn.community.nav.byUser" defaultMessage="by {owner}" values={{owner}} />
        </small>
      )}
      {description && <p>{description}</p>}
      <span className={styles.figures}>
        <span>
          <Heart size={14} />
          {formatCount(loveCount)}
        </span>
        <span>
          <Eye size={14} />
          {formatCount(views)}
        </span>
      </span>
    </CommunityLink>
  );
}
