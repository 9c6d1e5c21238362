/*
 * Shows the user's own projects as a scrolling list of rows. The virtualizer says which indexes to
 * render and where each begins, and the list element takes the full height so that the scrollbar
 * fits all projects.
 */
import {useVirtualizer} from '@tanstack/react-virtual';
import {useRef} from 'react';
import styles from './my-stuff.module.css';
import {ProjectRow, type ProjectActions} from './project-row';
import type {ListedProject} from './records';

/**
 * Pixels, used both for the estimate and for the real height of a row. The two have to agree, as
 * rows aren't measured: row 10 starts at 830.
 */
const ROW = 83;

interface ProjectListProps {
  projects: ListedProject[];
  /** Id of the project that is featured on the user's page. */
  featured: string | null;
  actions: ProjectActions;
}

/** Only the rows in sight are there: people have thousands of projects. */
export function ProjectList({projects, featured, actions}: ProjectListProps) {
  const place = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: projects.length,
    getScrollElement: () => place.current,
    estimateSize: () => ROW,
    // Keyed by project, so a row keeps its state when others are added or removed before it.
    getItemKey: i => projects[i].id,
    overscan: 6
  });
  return (
    <div ref={place} className={styles.scrolling}>
      <ul className={styles.projects} style={{height: rows.getTotalSize()}}>
        {rows.getVirtualItems().map(({index, key, start}) => (
          <li key={key} style={{top: start, height: ROW}} aria-posinset={index + 1} aria-setsize={projects.length}>
            <ProjectRow project={projects[index]} isFeatured={projects[index].id === featured} actions={actions} />
          </li>
        ))}
      </ul>
    </div>
  );
}
