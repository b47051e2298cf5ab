/** The build replaces each setting by its value; code that runs unbuilt, under test, gets the default. */
declare const IXU_PLATFORM_ORIGIN: string | undefined;

export const DEFAULT_PLATFORM_ORIGIN = 'https://platform.ixu.example';

export const PLATFORM_ORIGIN = typeof IXU_PLATFORM_ORIGIN === 'string' ? IXU_PLATFORM_ORIGIN : DEFAULT_PLATFORM_ORIGIN;
