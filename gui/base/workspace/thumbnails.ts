const SIZE = 96;

/** A small PNG of a picture, in Base64 without the beginning of a data address. */
export async function makeThumbnailPng(address: string): Promise<string> {
  const image = new Image();
  await new Promise((resolve, reject) => {
    image.onload = resolve;
    image.onerror = reject;
    image.src = address;
  });
  const {width, height} = image;
  const isEmpty = width < 1 || height < 1;
  const longer = Math.max(width, height);
  const canvas = document.createElement('canvas');
  canvas.width = isEmpty ? SIZE : (SIZE * width) / longer;
  canvas.height = isEmpty ? SIZE : (SIZE * height) / longer;
  if (!isEmpty) canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/png').replace('data:image/png;base64,', '');
}
