/// <reference types="@testing-library/jest-dom/vitest" />
/** True only in builds made for the local backend; folded to `false` in hosted builds. */
declare const __LOCAL_BACKEND__: boolean;
/** Settings of this build, read only by the build environment record. */
declare const __BUILD_SETTINGS__: Readonly<Record<string, string>>;
/** The package brings no types. Its short name would mean a part of Node, where there is one. */
declare module 'punycode/punycode.js' {
  const punycode: { toUnicode(host: string): string };
  export default punycode;
}
