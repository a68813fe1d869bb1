"""Lettering, cut out of white: "schrift.png" of the road, "wegweiser.png" of signposts, a line for each arm."""
import os

from PIL import Image, ImageDraw, ImageFont

from stuff import CONTENT

image = Image.new("RGBA", (256, 128), (255, 255, 255, 0))
font = ImageFont.truetype("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", 104)
ImageDraw.Draw(image).text((128, 64), "BUS", font=font, anchor="mm", fill=(255, 255, 255, 255))
image.save(os.path.join(CONTENT, "textures", "schrift.png"), optimize=True)

image = Image.new("RGBA", (256, 160), (255, 255, 255, 0))
font = ImageFont.truetype("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", 31)
for row, text in enumerate(("Moorrunde", "Radweg 7", "Feldrunde", "Wanderweg")):
    ImageDraw.Draw(image).text((128, 20 + 40 * row), text, font=font, anchor="mm", fill=(255, 255, 255, 255))
image.save(os.path.join(CONTENT, "textures", "wegweiser.png"), optimize=True)
