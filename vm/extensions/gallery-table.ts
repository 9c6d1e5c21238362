const paths: Record<string, string> = {
  text: '/lab/text.js',
  audiostr: '/brindlewick/audiostream.js',
  faceSensing: '/lab/face-sensing.js',
  videoSprites: '/lab/video-sprites.js'
};

/** Script addresses of extensions that projects name without an address; none while the gallery has no site. */
export function galleryExtensionURLs(site: string): Readonly<Record<string, string>> {
  return site ? Object.fromEntries(Object.entries(paths).map(([id, path]) => [id, site + path])) : {};
}
