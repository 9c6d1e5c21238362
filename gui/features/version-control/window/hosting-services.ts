import {addresses} from '../../../../ui/desktop/brand';

/** Where many keep their repositories. Those without an address are not offered. */
export const hostingServices = [
  {id: 'github', name: 'GitHub', site: addresses.githubSite},
  {id: 'gitlab', name: 'GitLab', site: addresses.gitlabSite},
  {id: 'gitee', name: 'Gitee', site: addresses.giteeSite}
].filter(({site}) => site);

export const exampleAddress = `${hostingServices[0]?.site ?? 'https://git.example.org'}/you/your-project.git`;
