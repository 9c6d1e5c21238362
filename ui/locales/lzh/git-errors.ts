/** In English, which the other texts fall back to, they would help nobody who reads Chinese. */
export {default} from '../zh-cn/git-errors';
