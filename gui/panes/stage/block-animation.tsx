import styles from './loader.module.css';

/** Blocks that fall into place while somebody waits. */
export const BlockAnimation = () => (
  <div className={styles['block-animation']} aria-hidden>
    {['top', 'middle', 'bottom'].map(block => (
      <span key={block} className={styles[`${block}-block`]} />
    ))}
  </div>
);
