const [width, height] = [1024, 500];

/** Cuts a picture to the feature graphic's shape, around its middle. */
export async function coverGraphic(dataUrl: string): Promise<string> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const scale = Math.max(width / image.naturalWidth, height / image.naturalHeight);
  const [wide, high] = [image.naturalWidth * scale, image.naturalHeight * scale];
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('The picture could not be drawn');
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, width, height);
  pen.drawImage(image, (width - wide) / 2, (height - high) / 2, wide, high);
  return canvas.toDataURL('image/png');
}
