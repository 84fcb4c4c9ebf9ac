/** Facts about the device that the app runs on. A browser tells none of them; the shell puts the platform's answers here. */
export interface Device {
  /** The id by which the server tells devices apart. */
  identifier?: string;
  manufacturer?: string;
  /** The name by which other apps know this one. */
  packageName?: string;
}

export const device: { about: () => Promise<Device> } = { about: async () => ({}) };

export type DeviceModel = 'Sunmi' | 'Imin' | 'BLD' | 'Other';

/** Which maker's scanner and printer the terminal has. */
export function deviceModelFromAndroidManufacturer(manufacturer = ''): DeviceModel {
  const name = manufacturer.trim().toLowerCase();
  if (name.includes('sunmi')) return 'Sunmi';
  if (name === 'imin') return 'Imin';
  return name === 'bld' ? 'BLD' : 'Other';
}
