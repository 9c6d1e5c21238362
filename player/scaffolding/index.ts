// The script of packaged pages. It defines `Scaffolding`, which holds what stands here.
export {ConcurrencyLimiter} from '../../common/concurrency-limiter';
export {ZipArchive} from '../../storage/zip-archive';
export {addFonts} from './stand-ins/font-files';
export * as Cloud from './cloud-providers';
export {Scaffolding} from './scaffolding';
