/// <reference types="@testing-library/jest-dom/vitest" />
/** True only in builds made for the local backend; folded to `false` in hosted builds. */
declare const __LOCAL_BACKEND__: boolean;
/** Settings of this build, read only by the build environment record. */
declare const __BUILD_SETTINGS__: Readonly<Record<string, string>>;
