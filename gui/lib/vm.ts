export {VM} from '../../vm/virtual-machine';
