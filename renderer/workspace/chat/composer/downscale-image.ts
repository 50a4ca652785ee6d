import { readDataUrl } from '../../../ui/read-data-url.ts';

export interface Picture {
  dataUrl: string;
  mediaType: string;
}

const longestSide = 1600;
const longestDataUrl = 1_572_864;
const jpegQuality = 0.85;

/** A picture as small as the model needs it. Of a GIF only the first frame stays. */
export async function downscaleImage(dataUrl: string, mediaType: string): Promise<Picture> {
  const image = Object.assign(new Image(), { src: dataUrl });
  await image.decode().catch((cause: unknown) => {
    throw new Error('bad image', { cause });
  });
  const scale = Math.min(1, longestSide / Math.max(image.naturalWidth, image.naturalHeight));
  if (scale === 1 && dataUrl.length < longestDataUrl && mediaType !== 'image/gif')
    return { dataUrl, mediaType };

  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  const canvas = new OffscreenCanvas(scaled(image.naturalWidth), scaled(image.naturalHeight));
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('bad image');
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(image, 0, 0, canvas.width, canvas.height);
  if (mediaType === 'image/png') {
    const png = await readDataUrl(await canvas.convertToBlob({ type: mediaType }));
    if (png.length < longestDataUrl) return { dataUrl: png, mediaType };
  }
  // JPEG knows no transparency and would make it black.
  pen.globalCompositeOperation = 'destination-over';
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: jpegQuality });
  return { dataUrl: await readDataUrl(jpeg), mediaType: jpeg.type };
}
