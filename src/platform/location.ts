/** Why the device has no position: the platform's own code and message. */
export class PositionError extends Error {
  override name = 'PositionError';
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message);
  }
}

/** Where the device is, as exactly as it can tell. */
export const currentPosition = (): Promise<{ latitude: number; longitude: number }> =>
  new Promise((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(coords),
      ({ message, code }) => reject(new PositionError(message, code)),
      { enableHighAccuracy: true },
    ),
  );

/** Opens the way to an address in a map service, outside the application. */
export function openDirections(service: string, address: string): void {
  const url = `${service}/maps/dir/?api=1&destination=${encodeURIComponent(address)}`;
  window.open(url, '_blank', 'noopener,noreferrer');
}
