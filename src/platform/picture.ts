/** What `paint` draws on a canvas of its own sizing, as the source of a PNG image. */
export function pngOf(paint: (canvas: HTMLCanvasElement) => unknown): string {
  const canvas = document.createElement('canvas');
  paint(canvas);
  return canvas.toDataURL('image/png');
}
