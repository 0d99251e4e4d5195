import type { OpenPicture } from './openPicture';

export type { OpenPicture };

export async function openPicture(uri: string, longestSide: number): Promise<OpenPicture> {
  const image = await createImageBitmap(await (await fetch(uri)).blob());
  const scale = Math.min(1, longestSide / Math.max(image.width, image.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(image.width * scale);
  canvas.height = Math.round(image.height * scale);
  const pen = canvas.getContext('2d')!;
  // A JPEG has no see-through parts: they would turn black.
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(image, 0, 0, canvas.width, canvas.height);
  image.close();
  return {
    width: canvas.width,
    height: canvas.height,
    saveJpeg: (quality) =>
      new Promise((resolve, reject) =>
        canvas.toBlob(
          (blob) =>
            blob
              ? resolve({ uri: URL.createObjectURL(blob), size: blob.size })
              : reject(new Error("The picture can't be written")),
          'image/jpeg',
          quality,
        ),
      ),
    close: () => void (canvas.width = canvas.height = 0),
  };
}
