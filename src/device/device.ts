/** What the app knows of the device that it runs on. A browser tells nothing of it; the shell puts the platform's answers here. */
export interface Device {
  /** By which the server tells devices apart. */
  identifier?: string;
  manufacturer?: string;
  /** By which other apps know this one. */
  packageName?: string;
}

export const device: { about: () => Promise<Device> } = { about: async () => ({}) };

type DeviceModel = 'Sunmi' | 'Imin' | 'BLD' | 'Other';

/** Which maker's scanner and printer the terminal has. */
export function deviceModelFromAndroidManufacturer(manufacturer = ''): DeviceModel {
  const name = manufacturer.trim().toLowerCase();
  if (name.includes('sunmi')) return 'Sunmi';
  if (name === 'imin') return 'Imin';
  return name === 'bld' ? 'BLD' : 'Other';
}
