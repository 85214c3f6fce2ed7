// A picture, or a letter while there is none or it cannot be loaded.

export function paintAvatar(image: HTMLImageElement, letter: HTMLElement, src: string, initial: string) {
  const showPicture = (isShown: boolean) => {
    image.classList.toggle('hidden', !isShown);
    letter.classList.toggle('hidden', isShown);
  };
  letter.textContent = initial;
  image.onerror = () => showPicture(false);
  if (!src) image.removeAttribute('src');
  else if (image.getAttribute('src') !== src) image.src = src;
  const hasFailed = image.complete && image.naturalWidth === 0;
  showPicture(src !== '' && !hasFailed);
}
