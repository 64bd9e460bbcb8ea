"""What happens to a picture after the light has fallen on the lens."""

import io
import math

import numpy as np
from PIL import Image, ImageFilter


def bend(light, corners, chance):
    """Wide lenses bend lines. Returns the picture, and where the corners are on it."""
    height, width, _ = light.shape
    middle, reach = np.array([width, height]) / 2, math.hypot(width, height) / 2
    strength = chance.triangular(-0.14, 0.14)

    def straighten(places):
        away = (places - middle) / reach
        return middle + (places - middle) * (1 + strength * (away**2).sum(-1, keepdims=True))

    pixels = np.moveaxis(np.mgrid[:height, :width], 0, -1)[..., ::-1] + 0.5
    column, row = np.moveaxis(np.round(straighten(pixels) - 0.5).astype(int), -1, 0)
    seen = corners
    for _ in range(20):
        seen = seen + corners - straighten(seen)
    return light[row.clip(0, height - 1), column.clip(0, width - 1)], seen


def develop(light, chance):
    """As cameras do: they choose the brightness, guess the lamps' colour, deepen contrasts, and keep little of it."""
    grey = light.mean(2)
    exposure = min(chance.uniform(0.3, 0.65) ** 2.2 / np.median(grey), chance.uniform(0.7, 1.5) / np.percentile(grey, 95))
    balance = np.array([chance.uniform(0.85, 1.2), 1, chance.uniform(0.8, 1.2)])
    seen = np.clip(light * exposure * balance, 0, None)
    # Bright light saturates softly.
    seen = np.where(seen > 0.7, 1 - 0.3 * np.exp(-(seen - 0.7) / 0.3), seen)
    tones = seen ** (1 / 2.2)
    tones = tones + chance.uniform(0, 0.5) * (tones - 0.5) * (1 - np.abs(2 * tones - 1))
    grey = tones.mean(2, keepdims=True)
    tones = grey + (tones - grey) * chance.uniform(0.5, 1.5)
    picture = Image.fromarray((255 * np.clip(tones, 0, 1)).astype(np.uint8))
    picture = picture.filter(ImageFilter.GaussianBlur(chance.choice([0.4, 0.5, 0.6, chance.uniform(0.6, 1.3)])))
    if chance.random() < 0.4:
        picture = picture.filter(ImageFilter.UnsharpMask(1.5, chance.randint(40, 160), 2))
    return film(picture, chance) if chance.random() < 0.25 else picture


def film(picture, chance):
    """A still of a video: few pixels, many of them guessed."""
    share = chance.uniform(0.5, 1)
    file = io.BytesIO()
    picture.resize([round(side * share) for side in picture.size], Image.LANCZOS).save(file, "jpeg", quality=chance.randint(15, 60))
    return Image.open(file).resize(picture.size, Image.BICUBIC)
