const avatarSize = 256;

/** The middle square of a picture as a small JPEG, on white. Fails for a file that is no picture. */
export async function cropAvatar(file: Blob): Promise<string> {
  const picture = await createImageBitmap(file);
  const canvas = Object.assign(document.createElement('canvas'), { width: avatarSize, height: avatarSize });
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('bad image');
  const side = Math.min(picture.width, picture.height);
  const [left, top] = [(picture.width - side) / 2, (picture.height - side) / 2];
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, avatarSize, avatarSize);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, left, top, side, side, 0, 0, avatarSize, avatarSize);
  picture.close();
  return canvas.toDataURL('image/jpeg', 0.88);
}
