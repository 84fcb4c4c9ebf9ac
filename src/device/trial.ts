/**
 * Development and tests have devices that only play their part, such as a printer that records. A released build has none of them: there
 * nothing may seem to be printed or paid.
 */
export const hasTrialDevices: boolean = import.meta.env?.DEV || import.meta.env?.VITE_TRIAL_DEVICES === 'yes';
