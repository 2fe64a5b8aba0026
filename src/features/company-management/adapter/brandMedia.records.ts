/** What a logo or a cover may be. */
export const brandMediaPolicy = Object.freeze({
  referenceType: 'asset',
  maxBytes: 10 * 1024 * 1024,
  imageTypes: ['image/jpeg', 'image/png', 'image/webp'],
  documentTypes: [],
} as const);
