import { fillAssets, readAssetMap } from './assets.ts';
import { setupDirectory } from './directory.ts';
import { setupGallery } from './gallery.ts';
import { followScrolling, setupJumps } from './scrolling.ts';
import { all } from './support.ts';
import { setupVideo } from './video.ts';

/** The exported page's one script. It runs at the end of the body, in an ordinary browser. */
function standaloneRuntime(): void {
  const root = document.querySelector('.vp1-page');
  const assets = readAssetMap();
  if (!root || !assets) return;

  fillAssets(assets);
  setupDirectory(root);
  setupJumps(root);
  for (const gallery of all(root, '.vp1-gallery')) setupGallery(gallery);
  for (const video of all<HTMLVideoElement>(root, 'video')) setupVideo(video);
  followScrolling(root);
  document.documentElement.setAttribute('data-ixu-websites-builder-export-runtime', 'ready');
}

standaloneRuntime();
