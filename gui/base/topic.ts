export const categories = {Editor: '编辑器', Blocks: '积木', Extensions: '扩展', Advanced: '高级'};
export type Category = keyof typeof categories;

interface TopicTexts {
  title: string;
  /** What it is about, in one paragraph. */
  short: string;
  /** Further words by which people look for it. */
  keywords?: readonly string[];
  /** Steps. */
  howTo: readonly string[];
}
export interface Topic extends TopicTexts {
  id: string;
  category: Category;
  chinese?: Partial<TopicTexts>;
}

/** Classical Chinese has no topics of its own and shows the English ones. */
export const isChinese = (locale: string): boolean => locale.toLowerCase().startsWith('zh');

/** What the Chinese texts lack is in English. */
export function textsOf(topic: Topic, locale: string): Pick<TopicTexts, 'title' | 'short' | 'howTo'> {
  const {title, short, howTo}: Partial<TopicTexts> = isChinese(locale) ? (topic.chinese ?? {}) : {};
  return {title: title || topic.title, short: short || topic.short, howTo: howTo?.length ? howTo : topic.howTo};
}

/** In Chinese the English words find a topic too. */
export function findTopics(topics: readonly Topic[], query: string, locale: string): Topic[] {
  const wanted = query.trim().toLowerCase();
  return topics.filter(({title, short, category, keywords = [], chinese}) => {
    const texts = [title, short, category, ...keywords];
    if (isChinese(locale) && chinese) texts.push(chinese.title ?? '', chinese.short ?? '', ...(chinese.keywords ?? []));
    return texts.join(' ').toLowerCase().includes(wanted);
  });
}
