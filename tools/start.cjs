// What npm start runs. A drive in a network that hangs holds one of Node's file threads for each call. With the usual four,
// soon no file could be read or written any more. Node counts them before it runs an ES module, so this is none. On Windows
// it takes the number only from whoever starts the process: that is what "set" in package.json is for. To the shells of other
// systems it means nothing.
process.env.UV_THREADPOOL_SIZE ??= '32';
import('./start.mjs');
