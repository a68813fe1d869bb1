"""Road lettering: "schrift.png", cut out of white."""
import os

from PIL import Image, ImageDraw, ImageFont

from stuff import CONTENT

image = Image.new("RGBA", (256, 128), (255, 255, 255, 0))
font = ImageFont.truetype("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", 104)
ImageDraw.Draw(image).text((128, 64), "BUS", font=font, anchor="mm", fill=(255, 255, 255, 255))
image.save(os.path.join(CONTENT, "textures", "schrift.png"), optimize=True)
