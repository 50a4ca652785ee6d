interface Size {
  width: number;
  height: number;
}

/** The picture as a JPEG in base64. It fills the frame, and what stands out on either side is cut off. */
async function jpegIn(dataUrl: string, frameFor: (picture: Size) => Size): Promise<string> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const canvas = document.createElement('canvas');
  Object.assign(canvas, frameFor({ width: image.naturalWidth, height: image.naturalHeight }));
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('The picture is too large to be drawn');
  // what is transparent would turn black
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  const scale = Math.max(canvas.width / image.naturalWidth, canvas.height / image.naturalHeight);
  const [width, height] = [image.naturalWidth * scale, image.naturalHeight * scale];
  pen.drawImage(image, (canvas.width - width) / 2, (canvas.height - height) / 2, width, height);
  const jpeg = canvas.toDataURL('image/jpeg', 0.86);
  return jpeg.slice(jpeg.indexOf(',') + 1);
}

/** No side longer than `maxSide`. */
export const scaledJpeg = (dataUrl: string, maxSide: number): Promise<string> =>
  jpegIn(dataUrl, ({ width, height }) => {
    const scale = Math.min(1, maxSide / Math.max(width, height));
    return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
  });

/** Of exactly that size. */
export const croppedJpeg = (dataUrl: string, size: Size): Promise<string> => jpegIn(dataUrl, () => size);
