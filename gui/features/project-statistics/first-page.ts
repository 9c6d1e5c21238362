export type StatisticsPage = 'overview' | 'code' | 'scripts' | 'sprites' | 'marks';

/** The page with which the window opens. */
export const statisticsPages: {first: StatisticsPage} = {first: 'overview'};
