import type { PlainScreen } from './entries.ts';

export const practicalTests: PlainScreen = {};

export const references: PlainScreen = {};
