const variants = {
  primary: {
    variant: 'primary',
    appId: 'com.quillorant.app',
    displayName: 'Quillorant',
    scheme: 'quillorant',
    callbackUrl: 'quillorant://auth/supabase',
  },
  secondary: {
    variant: 'secondary',
    appId: 'com.quillorant.app.secondary',
    displayName: 'Quillorant 2',
    scheme: 'quillorant2',
    callbackUrl: 'quillorant2://auth/supabase',
  },
} as const;

type NativeVariant = Readonly<(typeof variants)[keyof typeof variants]>;

/** Filled in when the assets are packed into a second application; empty in every other build. */
const nativeBuildSettings: { QUILLORANT_NATIVE_VARIANT?: string } = {};

function chooseNativeVariant(name = 'primary'): NativeVariant {
  if (!Object.hasOwn(variants, name)) throw new Error('NATIVE_APP_VARIANT_INVALID');
  return Object.freeze(variants[name as keyof typeof variants]);
}

/** Which of the two installed applications this is: each has an address scheme of its own. */
export const nativeVariant = chooseNativeVariant(nativeBuildSettings.QUILLORANT_NATIVE_VARIANT);
