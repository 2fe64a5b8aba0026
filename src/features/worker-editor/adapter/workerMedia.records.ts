const imageTypes = ['image/jpeg', 'image/png', 'image/webp'];

/** What the pictures and documents of a worker's profile may be. */
export const getProfileMediaPolicy = () => ({
  referenceType: 'asset' as const,
  maxBytes: 10 * 1024 * 1024,
  imageTypes: [...imageTypes],
  documentTypes: ['application/pdf', ...imageTypes],
});
