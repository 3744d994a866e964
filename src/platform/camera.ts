import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url';

const FORMATS = [
  'ean_13',
  'ean_8',
  'upc_a',
  'upc_e',
  'code_128',
  'code_39',
  'code_93',
  'codabar',
  'itf',
  'qr_code',
  'data_matrix',
] as const;
type Format = (typeof FORMATS)[number];

interface Found {
  rawValue: string;
  boundingBox: DOMRectReadOnly;
}
interface Detector {
  detect(picture: ImageBitmap): Promise<Found[]>;
}
interface DetectorClass {
  new (options: { formats: Format[] }): Detector;
  getSupportedFormats(): Promise<readonly string[]>;
}

/** The browser's own detector where it knows the barcodes of goods, else one that is loaded for it. */
async function createDetector(): Promise<Detector> {
  const { BarcodeDetector: Own } = globalThis as { BarcodeDetector?: DetectorClass };
  const known = (await Own?.getSupportedFormats()) ?? [];
  if (Own && known.includes('ean_13')) {
    return new Own({ formats: FORMATS.filter((format) => known.includes(format)) });
  }
  const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
  prepareZXingModule({ overrides: { locateFile: () => wasm } });
  return new BarcodeDetector({ formats: [...FORMATS] });
}

/** The part of the video that shows inside a frame laid over it. */
function pictureInside(frame: Element, video: HTMLVideoElement): Promise<ImageBitmap> {
  const shown = video.getBoundingClientRect();
  const aim = frame.getBoundingClientRect();
  // The video covers its whole area; what is too much of it is cut off on both sides.
  const scale = Math.max(shown.width / video.videoWidth, shown.height / video.videoHeight);
  const left = (video.videoWidth - shown.width / scale) / 2 + (aim.left - shown.left) / scale;
  const top = (video.videoHeight - shown.height / scale) / 2 + (aim.top - shown.top) / scale;
  return createImageBitmap(video, left, top, aim.width / scale, aim.height / scale);
}

/** Of several barcodes side by side the one that is aimed at. */
function nearestToMiddle(found: Found[], { width, height }: ImageBitmap): string | undefined {
  const distance = ({ boundingBox: box }: Found) =>
    Math.hypot(box.x + box.width / 2 - width / 2, box.y + box.height / 2 - height / 2);
  return found.sort((a, b) => distance(a) - distance(b))[0]?.rawValue;
}

/**
 * Shows what the camera sees and answers with the barcode inside the frame; nothing once the signal is
 * aborted. Rejects where there is no camera, or none that may be used.
 */
export async function readWithCamera(
  video: HTMLVideoElement,
  frame: Element,
  signal: AbortSignal,
): Promise<string | undefined> {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  const aborted = new Promise((resolve) => signal.addEventListener('abort', resolve));
  try {
    if (signal.aborted) return undefined;
    video.srcObject = stream;
    const [detector] = await Promise.all([createDetector(), video.play()]);
    let last: string | undefined;
    for (;;) {
      const next = new Promise((resolve) => video.requestVideoFrameCallback(resolve));
      await Promise.race([next, aborted]);
      if (signal.aborted) return undefined;
      const picture = await pictureInside(frame, video);
      const read = nearestToMiddle(await detector.detect(picture), picture);
      picture.close();
      // Blurred or cut off, a barcode can read as another one, but not twice as the same.
      if (read && read === last) return read;
      last = read;
    }
  } finally {
    for (const track of stream.getTracks()) track.stop();
  }
}
