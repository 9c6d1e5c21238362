import {useState} from 'react';
import {useTranslation} from '../locales/translate';
import {Card} from '../page/card';
import styles from './application-card.module.css';

/** Says what the chosen kind of archive is for. Fades in when a choice of the user brings it. */
export function ApplicationCard({isNew}: {isNew: boolean}) {
  const [fadesIn] = useState(isNew);
  return (
    <Card title="Zip" accent="#FF661A" className={fadesIn ? styles.arriving : undefined}>
      <p>{useTranslation()('options.zipHelp')}</p>
    </Card>
  );
}
