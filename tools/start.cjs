// What npm start runs. A drive in a network that hangs holds one of Node's file threads for each call. With the usual four,
// soon no file could be read or written any more. Node counts them before it runs an ES module, so this is none.
process.env.UV_THREADPOOL_SIZE ??= '32';
import('./start.mjs');
