// What opening and saving ask of the platform: see project-services.ts.
import {platformApi} from './platform-api';

export {extensionSourceUrl} from './extension-sources';
export {getCurrentProject} from '../../opening-and-saving/current-project';
export {fetchProjectBytes} from './project-bytes-cache';
export const {getProject, getProjectForEditor} = platformApi;
